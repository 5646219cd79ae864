#include "kvotrack.h"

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
