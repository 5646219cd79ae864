// What the pages of the learning management system keep for a class: a test goes on when a program comes
// back, and the cloud too.

#include <cloud/clouddata.h>
#include <cloud/cloudroute.h>

#include <QCryptographicHash>
#include <QDateTime>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

namespace {

const QString Answers = QStringLiteral("answers"); // list of those to each activity
const QString Corrections = QStringLiteral("corrections"); // list of the pictures of each work
constexpr int LongestAnswer = 20'000; // the page lets nobody write more

QString fieldOf(const CloudRequest &request, const char *name)
{
    return request.fields.value(QLatin1String(name));
}

// A student gets what is his; all others only what was handed in.
QJsonArray answersFor(const QString &uid, const QJsonArray &given)
{
    QJsonArray answers;
    for (const QJsonValue &answer : given) {
        if (uid.isEmpty() ? answer.toObject().contains(QLatin1String("text"))
                          : answer[QLatin1String("uid")].toString() == uid)
            answers.append(answer);
    }
    return answers;
}

// When time is up, what a student has written counts as his answer, also if his program has ended before. But
// it replaces none that he has handed in. It stays a draft: the activity may go on.
void countDrafts(QJsonArray &given)
{
    for (QJsonValueRef answer : given) {
        QJsonObject own = answer.toObject();
        if (!own.contains(QLatin1String("draft")) || own.contains(QLatin1String("text")))
            continue;
        own.insert(QStringLiteral("text"), own.take(QStringLiteral("draft")));
        answer = own;
    }
}

// What was written before doesn't count any more, also if it comes later.
void deleteAnswers(QJsonArray &given)
{
    const double now = double(QDateTime::currentMSecsSinceEpoch());
    for (QJsonValueRef answer : given) {
        QJsonObject own = answer.toObject();
        own.remove(QStringLiteral("text"));
        own.remove(QStringLiteral("draft"));
        own.insert(QStringLiteral("time"), qMax(own.value(QLatin1String("time")).toDouble() + 1, now));
        answer = own;
    }
}

// Without effect if it doesn't go on from what is there, which another computer of the student has sent.
void change(QJsonObject &own, const CloudRequest &request)
{
    if (fieldOf(request, "seen").toDouble() < own.value(QLatin1String("time")).toDouble())
        return;
    own.remove(QStringLiteral("draft"));
    for (const char *kind : {"text", "draft"}) {
        const QString text = fieldOf(request, kind).left(LongestAnswer);
        if (request.fields.contains(QLatin1String(kind)) && own.value(QLatin1String("text")) != text)
            own.insert(QLatin1String(kind), text); // else the student is back at what was handed in
    }
    own.insert(QStringLiteral("time"), fieldOf(request, "time").toDouble());
}

// course, activity; with "uid" it is about that student, else about all. "text": what the student has handed
// in; "draft": what was written since; "time": when, in ms since the epoch; "seen": the "time" of the answer
// from which that goes on; "over": time is up; "clear" begins the activity anew. Tells the answers.
const CloudRoute answers("lms/app/answers", [](const CloudRequest &request) {
    const QString activity = fieldOf(request, "course") + QLatin1Char('/') + fieldOf(request, "activity");
    const QString uid = fieldOf(request, "uid");
    const bool isChange
        = request.fields.contains(QStringLiteral("text")) || request.fields.contains(QStringLiteral("draft"));
    const bool isClear = request.fields.contains(QStringLiteral("clear"));
    QJsonObject all = CloudData::list(Answers);
    QJsonArray given = all.value(activity).toArray();
    if (isClear)
        deleteAnswers(given);

    if (isChange) {
        QJsonObject own{{QStringLiteral("uid"), uid}, {QStringLiteral("name"), fieldOf(request, "name")}};
        for (int i = given.size() - 1; i >= 0; --i) {
            if (given.at(i)[QLatin1String("uid")].toString() == uid)
                own = given.takeAt(i).toObject();
        }
        change(own, request);
        given.append(own);
    }
    all.insert(activity, given);
    if ((isChange || isClear) && !CloudData::keep(Answers, all))
        return CloudAnswer::notKept();
    if (request.fields.contains(QStringLiteral("over")))
        countDrafts(given);
    return CloudAnswer::success(answersFor(uid, given));
});

QJsonArray listIn(const CloudRequest &request, const char *name)
{
    return QJsonDocument::fromJson(fieldOf(request, name).toUtf8()).array();
}

void put(QJsonArray &list, int place, const QJsonValue &value)
{
    while (list.size() <= place)
        list.append(QJsonValue());
    list.replace(place, value);
}

// course, work: a name that the page gives it. "pictures": a JSON list of what the editor has made of them,
// null for each that stays as it is; "ages": how long ago each was saved, in ms. One that comes late replaces
// none that others have saved meanwhile: it goes behind all. One that comes twice, from a page that ended
// before it had the answer, counts once. Tells the list, empty while there is none.
const CloudRoute corrections("lms/app/corrections", [](const CloudRequest &request) {
    const QString work = fieldOf(request, "course") + QLatin1Char('/') + fieldOf(request, "work");
    const QString timesOfWork = work + QStringLiteral(" times");
    const QString takenOfWork = work + QStringLiteral(" taken");
    QJsonObject all = CloudData::list(Corrections);
    QJsonArray pictures = all.value(work).toArray();
    if (!request.fields.contains(QStringLiteral("pictures")))
        return CloudAnswer::success(pictures);

    const QJsonArray saved = listIn(request, "pictures");
    const QJsonArray ages = listIn(request, "ages");
    QJsonArray times = all.value(timesOfWork).toArray();
    QJsonArray taken = all.value(takenOfWork).toArray();
    for (int i = 0; i < saved.size(); ++i) {
        const double time = double(QDateTime::currentMSecsSinceEpoch()) - ages.at(i).toDouble();
        const QByteArray content = QJsonDocument(QJsonArray{saved.at(i)}).toJson();
        const QString name = QCryptographicHash::hash(content, QCryptographicHash::Sha1).toHex();
        if (saved.at(i).isNull() || taken.contains(name))
            continue;
        taken.append(name);
        const int place = time < times.at(i).toDouble() ? qMax(pictures.size(), saved.size()) : i;
        put(pictures, place, saved.at(i));
        put(times, place, time);
    }
    all.insert(work, pictures);
    all.insert(timesOfWork, times);
    all.insert(takenOfWork, taken);
    return CloudData::keep(Corrections, all) ? CloudAnswer::success(pictures) : CloudAnswer::notKept();
});

} // namespace
