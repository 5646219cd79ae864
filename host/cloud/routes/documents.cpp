// Online documents: rights, and what their page asks for. The client's token tells which user writes.

#include <cloud/cloudroute.h>
#include <cloud/coursewarefolder.h>
#include <cloud/documenttext.h>
#include <cloud/documenttoken.h>
#include <cloud/onlinedocument.h>
#include <cloud/samerequest.h>

#include <KvoBase/cloudapi.h>
#include <KvoBase/wholefile.h>

#include <QDateTime>
#include <QDeadlineTimer>
#include <QDir>
#include <QJsonDocument>

#include <algorithm>
#include <map>

namespace {

constexpr int NoSuchFile = 100;
constexpr int NotSignedIn = 401;
constexpr int CannotStore = 507;
constexpr int LongestView = 1000; // bytes: all pages get it with each answer
constexpr int NewsMs = 5000; // until a page that waits for news hears that there are none
constexpr int ClassMs = 30000; // without a word of its pages: the class has closed the document

QString fieldOf(const CloudRequest &request, const char *name)
{
    return request.fields.value(QLatin1String(name));
}

CloudAnswer json(const QJsonObject &object)
{
    CloudAnswer answer;
    answer.contentType = "application/json";
    answer.body = QJsonDocument(object).toJson(QJsonDocument::Compact);
    return answer;
}

// What the open pages of a document share besides its text, until the cloud ends.
struct Room
{
    int news = 0; // how often something other than the text has changed
    QJsonObject view; // where the pages stand, and whether they scroll together
    // Its author shows it to a class: there the right to operate decides who writes, elsewhere the author's
    // choice.
    QDeadlineTimer classEnd;
};

Room &roomOf(const OnlineDocument &document)
{
    thread_local std::map<QString, Room> rooms;
    return rooms[document.key()];
}

// --- What the client asks for

// Only in class.
CloudAnswer makeDocument(const CloudRequest &request)
{
    const OnlineDocument *document
        = OnlineDocument::create(fieldOf(request, "docName"), fieldOf(request, "UID"), true);
    if (!document)
        return CloudAnswer::notKept();
    const qint64 id = qint64(CoursewareFolder::idOf(document->key()));
    return CloudAnswer::success(
        QJsonObject{{QStringLiteral("userFileId"), id}, {QStringLiteral("fileId"), id},
            {QStringLiteral("fileKey"), document->key()}, {QStringLiteral("filePath"), document->page()}});
}

const CloudRoute create(CloudApi::OnlineDocCreate, [](const CloudRequest &request) {
    return SameRequest::once(request, [&request] { return makeDocument(request); });
});

// Decks have keys too: whoever knows one may open it.
const CloudRoute permission(CloudApi::OnlineDocPermission, [](const CloudRequest &request) {
    const QString uid = fieldOf(request, "UID");
    return OnlineDocument::answer(fieldOf(request, "fileKey"), [uid](const OnlineDocument *document) {
        if (!document)
            return CloudAnswer::success(QJsonObject{{QStringLiteral("permission"), QStringLiteral("read")}});
        return CloudAnswer::success(QJsonObject{
            {QStringLiteral("permission"),
                document->mayWrite(uid) ? QStringLiteral("write") : QStringLiteral("read")},
            {QStringLiteral("fileName"), document->name()},
            {QStringLiteral("filePath"), document->page()},
            {QStringLiteral("fileType"), QStringLiteral("edoc")},
            {QStringLiteral("authorUid"), document->authorUid()},
            {QStringLiteral("addTime"), document->createdAt()},
            {QStringLiteral("isCourseFile"), 0},
            {QStringLiteral("userInfo"), QJsonObject{{QStringLiteral("userId"), uid}}},
        });
    });
});

// "publicType": what others may do from now on; without it nothing changes. Tells what holds.
const CloudRoute access(CloudApi::OnlineDocAccess, [](const CloudRequest &request) {
    const QString key = OnlineDocument::keyOf(fieldOf(request, "fileId").toULongLong());
    return OnlineDocument::answer(key, [request](OnlineDocument *document) {
        enum PublicType { Readers = 1, Editors = 2 };
        if (!document)
            return CloudAnswer::failure(NoSuchFile);
        const int wanted = fieldOf(request, "publicType").toInt();
        const bool isKnown = wanted == Readers || wanted == Editors;
        if (isKnown && document->authorUid() == fieldOf(request, "UID")) {
            if (!document->setOpen(wanted == Editors))
                return CloudAnswer::notKept();
            ++roomOf(*document).news;
        }
        return CloudAnswer::success(
            QJsonObject{{QStringLiteral("publicType"), document->mayWrite(QString()) ? Editors : Readers}});
    });
});

// --- What the page asks for

using Author = OnlineDocument::Author;

int numberOf(const QJsonObject &asked, const char *name)
{
    return asked.value(QLatin1String(name)).toInt();
}

bool mayWrite(const OnlineDocument &document, const QJsonObject &asked, const Author &user)
{
    const bool isInClass = asked.value(QStringLiteral("isInClass")).toBool();
    return document.mayWrite(user.uid) || (isInClass && !roomOf(document).classEnd.hasExpired());
}

// Whoever else has it open in class keeps it so once its author has left.
void followClass(const OnlineDocument &document, const QJsonObject &asked, const Author &user)
{
    Room &room = roomOf(document);
    const bool isOpen = !room.classEnd.hasExpired();
    const bool opens = user.uid == document.authorUid() && asked.value(QStringLiteral("opens")).toBool();
    if (!asked.value(QStringLiteral("isInClass")).toBool() || (!isOpen && !opens))
        return;
    room.classEnd.setRemainingTime(ClassMs);
    if (!isOpen)
        ++room.news;
}

// False: a change can't be kept.
bool takeChanges(OnlineDocument &document, const QJsonObject &asked, const Author &user)
{
    followClass(document, asked, user);
    const bool mayWrite = ::mayWrite(document, asked, user);
    const QJsonValue edit = asked.value(QStringLiteral("edit"));
    const QString name = asked.value(QStringLiteral("name")).toString().simplified();
    const QJsonObject view = asked.value(QStringLiteral("view")).toObject();
    const bool hasView = !view.isEmpty() && QJsonDocument(view).toJson().size() <= LongestView;
    const bool renames = mayWrite && !name.isEmpty() && name != document.name();

    if (mayWrite && edit.isArray()
        && !document.write(asked.value(QStringLiteral("client")).toString(), numberOf(asked, "number"),
            numberOf(asked, "revision"), edit.toArray(), user,
            asked.value(QStringLiteral("begins")).toBool()))
        return false;
    if (renames && !document.rename(name, user.uid))
        return false;
    Room &room = roomOf(document);
    if (hasView)
        room.view = view;
    if (hasView || renames)
        ++room.news;
    return true;
}

CloudAnswer newsOf(const OnlineDocument &document, const QJsonObject &asked, const Author &user)
{
    const Room &room = roomOf(document);
    QJsonObject news{{QStringLiteral("revision"), document.revision()}, {QStringLiteral("news"), room.news},
        {QStringLiteral("view"), room.view}, {QStringLiteral("name"), document.name()},
        {QStringLiteral("renamedBy"), document.renamedBy()},
        {QStringLiteral("mayWrite"), mayWrite(document, asked, user)}, {QStringLiteral("user"), user.name}};
    const bool isFirst = asked.value(QStringLiteral("isFirst")).toBool();
    if (isFirst)
        news.insert(QStringLiteral("text"), document.text());
    const bool hasChanges = !isFirst || asked.contains(QStringLiteral("edit")); // that have to fit in
    news.insert(QStringLiteral("changes"),
        hasChanges ? document.changesSince(numberOf(asked, "revision")) : QJsonArray());
    return json(news);
}

// "revision", "news": what the page has; "isFirst": it needs the whole text; "waits": until there is more.
// "isInClass": the class has it open there, and with "opens" its author lets others write in class.
// What it has changed: "edit" with "client", "number" and "begins", "name", "view".
CloudAnswer sync(OnlineDocument &document, const QJsonObject &asked, const Author &user)
{
    if (!takeChanges(document, asked, user))
        return CloudAnswer::refused(CannotStore);
    if (!asked.value(QStringLiteral("waits")).toBool())
        return newsOf(document, asked, user);
    CloudAnswer answer;
    answer.later = [&document, asked, user, end = QDeadlineTimer(NewsMs)]() -> std::optional<CloudAnswer> {
        if (document.revision() == numberOf(asked, "revision")
            && roomOf(document).news == numberOf(asked, "news") && !end.hasExpired())
            return {};
        return newsOf(document, asked, user);
    };
    return answer;
}

CloudAnswer versions(OnlineDocument &document)
{
    QJsonArray list;
    for (const OnlineDocument::Version &version : document.versions())
        list.append(QJsonObject{{QStringLiteral("revision"), version.revision},
            {QStringLiteral("time"), version.time}, {QStringLiteral("author"), version.author}});
    return json({{QStringLiteral("versions"), list}});
}

// As a text file of the cloud disk, which its list doesn't show.
CloudAnswer openVersion(const OnlineDocument &document, int revision)
{
    constexpr int OrganisationDisk = 8; // else it would be looked for among the files of a course
    const QVector<OnlineDocument::Version> versions = document.versions();
    const auto version = std::find_if(versions.begin(), versions.end(),
        [revision](const OnlineDocument::Version &version) { return version.revision == revision; });
    if (version == versions.end())
        return CloudAnswer::notFound();
    const QString date
        = QDateTime::fromMSecsSinceEpoch(version->time).toString(QStringLiteral("yyyy-MM-dd HH.mm"));
    const QString file = QStringLiteral(".%1-%2.txt").arg(document.key()).arg(revision);
    if (!QDir().mkpath(OnlineDocument::folder())
        || !WholeFile::write(
            OnlineDocument::folder() + QLatin1Char('/') + file, document.textAt(revision).toUtf8()))
        return CloudAnswer::refused(CannotStore);
    return json({{QStringLiteral("referenceId"), qint64(CoursewareFolder::idOf(file))},
        {QStringLiteral("referenceType"), OrganisationDisk}, {QStringLiteral("courseId"), 0},
        {QStringLiteral("fileName"), QStringLiteral("%1, %2.txt").arg(document.name(), date)}});
}

// JSON with "key" and "ask": "sync", "versions", "openVersion" or "export".
const CloudRoute page("client/document/service", [](const CloudRequest &request) {
    const QJsonObject claims = documentToken(request);
    if (claims.isEmpty())
        return CloudAnswer::refused(NotSignedIn);
    const QJsonObject asked = QJsonDocument::fromJson(request.body).object();
    const Author user{
        claims.value(QStringLiteral("uid")).toString(), claims.value(QStringLiteral("nickname")).toString()};
    return OnlineDocument::answer(
        asked.value(QStringLiteral("key")).toString(), [asked, user](OnlineDocument *document) {
            if (!document)
                return CloudAnswer::notFound();
            const QString ask = asked.value(QStringLiteral("ask")).toString();
            if (ask == QLatin1String("sync"))
                return sync(*document, asked, user);
            if (ask == QLatin1String("versions"))
                return versions(*document);
            if (ask == QLatin1String("openVersion"))
                return openVersion(*document, asked.value(QStringLiteral("revision")).toInt());
            return ask == QLatin1String("export") ? json({{QStringLiteral("path"), addressOfText(*document)}})
                                                  : CloudAnswer::notFound();
        });
});

} // namespace
