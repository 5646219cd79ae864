// What the service makes of a text file that was edited: it takes a moment.

#include <cloud/cloudroute.h>

#include <KvoBase/cloudapi.h>

#include <QHash>
#include <QJsonArray>
#include <QJsonObject>

namespace {

enum State { Converting = 1, Converted = 2 };
constexpr int AskedInVain = 4;

const CloudRoute transitionState(CloudApi::FileStates, [](const CloudRequest &request) {
    static QHash<QString, int> asked;
    int &times = asked[request.fields.value(QStringLiteral("filesIdStr"))];
    const bool isDone = times++ == AskedInVain;
    if (isDone)
        times = 0; // it may be edited again
    return CloudAnswer::success(
        QJsonArray{QJsonObject{{QStringLiteral("transitionState"), isDone ? Converted : Converting}}});
});

} // namespace
