// The answers that students hand in to activities of the learning management system. They stay on the disk:
// a test goes on when the cloud or a program comes back.

#include <cloud/clouddata.h>
#include <cloud/cloudroute.h>

#include <QJsonArray>
#include <QJsonObject>

namespace {

const QString Answers = QStringLiteral("answers"); // list of those to each activity
constexpr int LongestAnswer = 20'000;

// With "text" it is an answer of "uid", in place of an earlier one; "clear" begins the activity anew. Tells
// all.
const CloudRoute answers("lms/app/answers", [](const CloudRequest &request) {
    const auto field = [&request](const char *name) { return request.fields.value(QLatin1String(name)); };
    const QString activity = field("course") + QLatin1Char('/') + field("activity");
    QJsonObject all = CloudData::list(Answers);
    QJsonArray given = all.value(activity).toArray();
    if (!request.fields.contains(QStringLiteral("text")) && !request.fields.contains(QStringLiteral("clear")))
        return CloudAnswer::success(given);

    const bool isClear = request.fields.contains(QStringLiteral("clear"));
    for (int i = given.size() - 1; i >= 0; --i) {
        if (isClear || given.at(i)[QLatin1String("uid")].toString() == field("uid"))
            given.removeAt(i);
    }
    if (!isClear)
        given.append(
            QJsonObject{{QStringLiteral("uid"), field("uid")}, {QStringLiteral("name"), field("name")},
                {QStringLiteral("text"), field("text").left(LongestAnswer)}});
    all.insert(activity, given);
    return CloudData::keep(Answers, all) ? CloudAnswer::success(given) : CloudAnswer::notKept();
});

} // namespace
