// What the service makes of a file to print it. It takes a moment. Of an online document it is its text, and
// else a sample.

#include <cloud/cloudroute.h>
#include <cloud/documenttext.h>
#include <cloud/onlinedocument.h>

#include <KvoBase/cloudapi.h>

#include <QJsonObject>

namespace {

enum Status { Preparing = 1, Ready = 2 };

const CloudRoute request(CloudApi::PrintableFile, [](const CloudRequest &) {
    return CloudAnswer::success(QJsonObject{{QStringLiteral("printStatus"), Preparing}});
});

const CloudRoute state(CloudApi::PrintableFileState, [](const CloudRequest &request) {
    const quint64 id = request.fields.value(QStringLiteral("originId")).toULongLong();
    return OnlineDocument::answer(OnlineDocument::keyOf(id), [](const OnlineDocument *document) {
        return CloudAnswer::success(QJsonObject{{QStringLiteral("printStatus"), Ready},
            {QStringLiteral("path"),
                document ? addressOfText(*document) : QStringLiteral("/courseware/The water cycle.pdf")}});
    });
});

} // namespace
