// Which web applications may be opened.

#include "cloud/cloudroute.h"

#include <KvoBase/cloudapi.h>

#include <QJsonObject>

namespace {

const QMap<QString, QString> CheckSums{{QStringLiteral("drawing"), QStringLiteral("6f1d0c52")}};
constexpr int NotAllowed = 105;

// An edaId that CheckSums lacks yields an empty string. Without the isEmpty() test, such a request
// would pass if it also left out its checkSum, for two empty strings are equal.
const CloudRoute legality(CloudApi::WebAppCheck, [](const CloudRequest &request) {
    const QString checkSum = CheckSums.value(request.fields.value(QStringLiteral("edaId")));
    const bool isLegal = !checkSum.isEmpty() && checkSum == request.fields.value(QStringLiteral("checkSum"));
    return isLegal ? CloudAnswer::success(QJsonObject()) : CloudAnswer::failure(NotAllowed);
});

} // namespace
