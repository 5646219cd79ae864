#include "cloudresourcereload.h"

#include <KvoBase/kvotrack.h>
#include <LinkEngine/model.h>

#include <QUrl>

void reportCloudResourceReload(const CloudResourceFailure &failure)
{
    QMap<QString, QVariant> params;
    if (const auto model = Model::getInstance(); model && failure.namesLesson) {
        QMap<QString, QVariant> common;
        model->getCommonTrackParams(common);
        for (const QString key : {"course_id", "lesson_id"}) {
            if (!common.value(key).toString().isEmpty())
                params[key] = common.value(key);
        }
    }

    const QUrl url(failure.loadUrl);
    params["is_from_classroom"] = failure.fromClassroom;
    params["user_file_id"] = failure.userFileId;
    params["file_type"] = failure.fileType;
    params["error_type"] = failure.errorType;
    params["load_url"] = failure.loadUrl;
    params["retry_count"] = failure.retryCount;
    params["host_url"] = url.scheme() + "://" + url.host(QUrl::FullyDecoded);
    if (failure.status != -1)
        params["error_status_code"] = failure.status;
    if (!failure.text.isEmpty())
        params["error_info"] = failure.text;
    if (!failure.resourceUrl.isEmpty())
        params["resource_url"] = failure.resourceUrl;
    KvoTrack::instance()->track("CloudResourceReload", params);
}

void reportPageFailure(const CloudResourceFailure &failure)
{
    constexpr int Ok = 200;
    constexpr int NotFound = 404;
    if (failure.status != Ok && failure.status != NotFound)
        reportCloudResourceReload(failure);
}
