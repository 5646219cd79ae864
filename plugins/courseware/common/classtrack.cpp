#include "classtrack.h"

#include <KvoBase/kvotrack.h>
#include <LinkEngine/model.h>

#include <QDebug>

void trackInClass(const QString &event, QMap<QString, QVariant> params)
{
    const auto model = Model::getInstance();
    if (!model) {
        qInfo() << "model is null";
        return;
    }
    model->getCommonTrackParams(params);
    KvoTrack::instance()->track(event, params);
}
