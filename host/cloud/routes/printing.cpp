// What the service makes of a file to print it. It takes a moment, and a sample comes of it.

#include <cloud/cloudroute.h>

#include <KvoBase/cloudapi.h>

#include <QJsonObject>

namespace {

enum Status { Preparing = 1, Ready = 2 };

const CloudRoute request(CloudApi::PrintableFile, [](const CloudRequest &) {
    return CloudAnswer::success(QJsonObject{{QStringLiteral("printStatus"), Preparing}});
});

const CloudRoute state(CloudApi::PrintableFileState, [](const CloudRequest &) {
    return CloudAnswer::success(QJsonObject{{QStringLiteral("printStatus"), Ready},
        {QStringLiteral("path"), QStringLiteral("/courseware/The water cycle.pdf")}});
});

} // namespace
