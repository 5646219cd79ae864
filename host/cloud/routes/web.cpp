// The users' bookmarks, and the pages on which a phone types an address or picks pictures.

#include <cloud/clouddata.h>
#include <cloud/cloudroute.h>
#include <cloud/samerequest.h>

#include <KvoBase/cloudapi.h>

#include <QElapsedTimer>
#include <QHash>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QStringList>

#include <algorithm>

namespace {

// Keeps the bookmarks of each user, and passes what a phone sends on to the window that shows a QR
// code. Asking for a code's page marks its request id as awaited; the phone then sends under that
// id, and the window fetches it by asking again and again, which renews the mark. Bookmarks are
// stored through CloudData, while addresses, marks and what phones have sent stay in memory and
// end with the process.
constexpr int NoSuchRequest = 100;
constexpr int LongestText = 4096;

// The stored object has an array of marks for each uid and, beside them, the number "newest",
// which all users share.
CloudAnswer answerOnBookmarks(const CloudRequest &request)
{
    const QString list = QStringLiteral("bookmarks");
    const QString id = QStringLiteral("id");
    const auto field = [&request](const char *name) {
        return request.fields.value(QLatin1String(name)).left(LongestText);
    };
    const QString uid = field("UID");
    const QString action = field("action");
    QJsonObject byUser = CloudData::list(list);
    QJsonArray marks = byUser.value(uid).toArray();
    // Works on the variables themselves, so marks and byUser must have been changed before it is
    // called.
    const auto keep = [&](const QJsonObject &data) {
        byUser.insert(uid, marks);
        return CloudData::keep(list, byUser) ? CloudAnswer::success(data) : CloudAnswer::notKept();
    };

    if (action == QLatin1String("getBookMarks"))
        return CloudAnswer::success(marks);
    if (action == QLatin1String("addBookMark")) {
        // Never that of a removed one: another window may still show it, and remove it again.
        const QString newest = QStringLiteral("newest");
        // With 7 as newest and 5 as the user's last id, the next is 8. A missing number or an
        // empty list counts as 0, so ids begin at 1.
        const int next = 1 + qMax(byUser.value(newest).toInt(), marks.last()[id].toInt());
        byUser.insert(newest, next);
        marks.append(QJsonObject{{id, next}, {QStringLiteral("collectName"), field("collectName")},
            {QStringLiteral("collectUrl"), field("collectUrl")}});
        return keep({{id, next}});
    }
    if (action == QLatin1String("deleteBookMark")) {
        const auto mark = std::find_if(marks.begin(), marks.end(),
            [&](const QJsonValue &mark) { return mark[id].toInt() == field("id").toInt(); });
        // An id that isn't there is no failure: the window wants the mark gone, and it is.
        if (mark != marks.end())
            marks.erase(mark);
        return keep({});
    }
    return CloudAnswer::failure(NoSuchRequest);
}

const CloudRoute bookmarks("api/zembra.api.php", [](const CloudRequest &request) {
    const auto answer = [&request] { return answerOnBookmarks(request); };
    // Adding twice would leave two marks with different ids. Reading or deleting may be repeated
    // without such an effect.
    const bool isNew = request.fields.value(QStringLiteral("action")) == QLatin1String("addBookMark");
    return isNew ? SameRequest::once(request, answer) : answer();
});

// --- From phones

const QString ShortPath = QStringLiteral("s/");

// The number in a short address is the place in this list plus one, so entries must not be removed
// or reordered.
QStringList &longAddresses()
{
    static QStringList byNumber;
    return byNumber;
}

enum QrCodeTag { PicturesTag = 1, AddressTag = 2 };

struct SentByPhone
{
    int number; // the same address may be sent again
    int tag;
    QJsonArray data; // the paths of pictures, or an address
};

// Holds the latest that came for each request id; a later one replaces it.
QHash<QString, SentByPhone> &sentByPhones()
{
    static QHash<QString, SentByPhone> byRequest;
    return byRequest;
}

// Windows that show a code ask once a second for what comes by it.
QHash<QString, QElapsedTimer> &lastAsked()
{
    static QHash<QString, QElapsedTimer> byRequest;
    return byRequest;
}

// A window that asked 4 seconds ago still waits, one that asked 12 seconds ago doesn't. An unknown
// id isn't awaited, and looking it up adds no entry.
bool isAwaited(const QString &id)
{
    constexpr int LongestPauseMs = 10'000; // its line may have broken for a moment
    const auto asked = lastAsked().constFind(id);
    return asked != lastAsked().constEnd() && !asked->hasExpired(LongestPauseMs);
}

const CloudRoute qrCodePage(CloudApi::QrCodePage, [](const CloudRequest &request) {
    const QByteArray parameters = request.fields.value(QStringLiteral("parameters")).toUtf8();
    const QString id
        = QJsonDocument::fromJson(parameters).object().value(QLatin1String("requestUUid")).toString();
    // Begins the wait already here, so that a phone may send before the window first asks for the
    // result.
    lastAsked()[id].start();
    const int tag = request.fields.value(QStringLiteral("tag")).toInt();
    const QString page
        = tag == PicturesTag ? QStringLiteral("phone/pictures.html") : QStringLiteral("phone/address.html");
    return CloudAnswer::success(QJsonObject{{QStringLiteral("tag"), tag},
        {QStringLiteral("pageUrl"), QString(page + QStringLiteral("?id=") + id)}});
});

const CloudRoute shortAddress(CloudApi::ShortAddress, [](const CloudRequest &request) {
    // Appending comes first, since the new size is the number: the first address becomes "s/1".
    // The same address given again gets another number.
    longAddresses().append(request.fields.value(QStringLiteral("url")));
    return CloudAnswer::success(
        QJsonObject{{QStringLiteral("url"), QString(ShortPath + QString::number(longAddresses().size()))}});
});

const CloudRoute longAddress(ShortPath, [](const CloudRequest &request) {
    // What isn't a number becomes 0 and is refused below. "s/3" leads to the entry at index 2.
    const int number = request.path.mid(ShortPath.size()).toInt();
    if (number < 1 || number > longAddresses().size())
        return CloudAnswer::notFound();
    CloudAnswer answer;
    answer.contentType = "text/html";
    // Escaped, since a quotation mark in the address would otherwise end the attribute.
    answer.body = "<!doctype html><meta http-equiv=\"refresh\" content=\"0;url=/"
        + longAddresses().at(number - 1).toHtmlEscaped().toUtf8() + "\">";
    return answer;
});

// Where any browser of this computer gets to what the newest code leads to.
const CloudRoute frontPage(QString(), [](const CloudRequest &) {
    CloudAnswer answer;
    answer.contentType = "text/html";
    answer.body = "<!doctype html><meta charset=\"utf-8\"><title>Classroom</title>"
                  "<link rel=\"stylesheet\" href=\"/client/bookmark/bookmarks.css\">";
    if (longAddresses().isEmpty())
        answer.body += "<p>No QR code has been shown yet.</p>";
    else
        answer.body += "<p><a style=\"color: #8FB2FF\" href=\"/"
            + longAddresses().last().toHtmlEscaped().toUtf8()
            + "\">Open what the newest QR code leads to</a></p>";
    return answer;
});

// Each code takes pictures once: the window that has shown it may have them already.
const CloudRoute sentByPhone("phone/send", [](const CloudRequest &request) {
    const QString id = request.fields.value(QStringLiteral("id"));
    const auto former = sentByPhones().constFind(id);
    const bool isUsed = former != sentByPhones().constEnd() && former->tag == PicturesTag;
    if (isUsed || !isAwaited(id))
        return CloudAnswer::failure(NoSuchRequest);
    // Must be worked out before the insertion below, which may make the iterator invalid. The
    // first sending gets 1, an address sent after it 2.
    const int number = former == sentByPhones().constEnd() ? 1 : former->number + 1;
    const QByteArray pictures = request.fields.value(QStringLiteral("pictures")).toUtf8();
    // What has come decides the tag, not the page that was asked for. Once pictures are stored,
    // the test above refuses anything more under this id.
    if (pictures.isEmpty())
        sentByPhones().insert(
            id, {number, AddressTag, {request.fields.value(QStringLiteral("url")).left(LongestText)}});
    else
        sentByPhones().insert(id, {number, PicturesTag, QJsonDocument::fromJson(pictures).array()});
    return CloudAnswer::success(QJsonObject());
});

// To the window that has shown the code. It gets the same again, since an answer may be lost.
const CloudRoute fromPhone(CloudApi::FromPhone, [](const CloudRequest &request) {
    const QString id = request.fields.value(QStringLiteral("requestUUid"));
    // Renewed before looking for a result, so that the code stays usable while nothing has come.
    lastAsked()[id].start();
    if (!sentByPhones().contains(id))
        return CloudAnswer::success(QJsonObject());
    const auto toText
        = [](const QJsonDocument &json) { return QString::fromUtf8(json.toJson(QJsonDocument::Compact)); };
    // The number stays the same however often the window asks, and rises when the phone sends
    // again. That tells a repeated answer from a new sending of the same address.
    const SentByPhone sent = sentByPhones().value(id);
    // The last two values are JSON written as text inside the JSON answer, so the receiver has to
    // parse them once more.
    return CloudAnswer::success(QJsonObject{{QStringLiteral("number"), sent.number},
        {QStringLiteral("tag"), sent.tag},
        {QStringLiteral("appendix"), toText(QJsonDocument(QJsonObject{{QStringLiteral("requestUUid"), id}}))},
        {QStringLiteral("photoData"), toText(QJsonDocument(sent.data))}});
});

} // namespace
