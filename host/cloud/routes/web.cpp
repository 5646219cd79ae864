// The users' bookmarks, kept until the cloud ends.

#include <cloud/cloudroute.h>

#include <QHash>
#include <QJsonArray>
#include <QJsonObject>

namespace {

constexpr int NoSuchRequest = 100;
constexpr int LongestText = 4096;

const CloudRoute bookmarks("api/zembra.api.php", [](const CloudRequest &request) {
    static QHash<QString, QJsonArray> byUser;
    static int lastId = 0;
    QJsonArray &marks = byUser[request.fields.value(QStringLiteral("UID"))];
    const QString action = request.fields.value(QStringLiteral("action"));
    const auto field = [&request](const char *name) {
        return request.fields.value(QLatin1String(name)).left(LongestText);
    };

    if (action == QLatin1String("getBookMarks"))
        return CloudAnswer::success(marks);
    if (action == QLatin1String("addBookMark")) {
        marks.append(QJsonObject{{QStringLiteral("id"), ++lastId},
            {QStringLiteral("collectName"), field("collectName")},
            {QStringLiteral("collectUrl"), field("collectUrl")}});
        return CloudAnswer::success(QJsonObject{{QStringLiteral("id"), lastId}});
    }
    if (action == QLatin1String("deleteBookMark")) {
        const int id = field("id").toInt();
        for (int i = 0; i < marks.size(); ++i) {
            if (marks[i].toObject().value(QLatin1String("id")).toInt() == id) {
                marks.removeAt(i);
                return CloudAnswer::success(QJsonObject());
            }
        }
    }
    return CloudAnswer::failure(NoSuchRequest);
});

} // namespace
