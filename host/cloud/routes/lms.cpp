// The answers that students hand in to activities of the learning management system. They stay on the disk:
// the cloud ends with the teacher's program, which may come back in the middle of a test.

#include <cloud/cloudroute.h>

#include <KvoBase/wholefile.h>

#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QStandardPaths>

namespace {

constexpr int LongestAnswer = 20'000;

QString fileName()
{
    const QDir folder(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation));
    folder.mkpath(QStringLiteral("."));
    return folder.filePath(QStringLiteral("answers.json"));
}

QJsonObject load()
{
    return QJsonDocument::fromJson(WholeFile::read(fileName())).object();
}

bool save(const QJsonObject &answers)
{
    return WholeFile::write(fileName(), QJsonDocument(answers).toJson());
}

// With "text" it is an answer of "uid", in place of an earlier one; "clear" begins the activity anew. Tells
// all.
const CloudRoute answers("lms/app/answers", [](const CloudRequest &request) {
    const auto field = [&request](const char *name) { return request.fields.value(QLatin1String(name)); };
    const QString activity = field("course") + QLatin1Char('/') + field("activity");
    QJsonObject all = load();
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
    return save(all) ? CloudAnswer::success(given) : CloudAnswer::notKept();
});

} // namespace
