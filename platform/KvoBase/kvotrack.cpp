/*
 * Forwards usage events to whoever is connected to tracked(); none are stored, so a listener gets
 * only those sent after it connected.
 */
#include "kvotrack.h"

#include <KvoCoreEngine/coreengine.h>

#include <QDebug>

KvoTrack *KvoTrack::instance()
{
    static KvoTrack track;
    return &track;
}

void KvoTrack::track(const QString &event, const QMap<QString, QVariant> &params)
{
    qDebug() << "track" << event;
    emit tracked(event, params);
}

void KvoTrack::setCloudFileOpParams(QMap<QString, QVariant> &params) const
{
    params.insert(QStringLiteral("uid"), KvoEngine::CoreEngine::instance()->userId());
}
