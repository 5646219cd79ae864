// Files that users send to each other. They stay where they are: the others find them among what was sent.

#include <cloud/clouddata.h>
#include <cloud/cloudroute.h>

#include <KvoBase/cloudapi.h>

#include <QJsonObject>

namespace {

const CloudRoute share(CloudApi::ShareToChats, [](const CloudRequest &request) {
    const QString list = QStringLiteral("sent"); // who has sent it, by file
    QJsonObject sent = CloudData::list(list);
    sent.insert(request.fields.value(QStringLiteral("fileId")), request.fields.value(QStringLiteral("UID")));
    return CloudData::keep(list, sent) ? CloudAnswer::success(QJsonObject()) : CloudAnswer::notKept();
});

} // namespace
