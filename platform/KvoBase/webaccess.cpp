/*
 * Builds requests, sends them through one shared access manager and judges how they ended. The
 * settings in request() underlie downloads, form and JSON requests alike. post() moves to the
 * application's thread and gives the request an id; if it fails, URL, body and id go into
 * s_unanswered, from where the same request takes its id back when it is sent again. That list and
 * the manager have no lock, so they belong to the GUI thread.
 */
#include "webaccess.h"

#include "freeinbackground.h"
#include "kvobaseutils.h"
#include "kvosettings.h"

#include <QCoreApplication>
#include <QJsonArray>
#include <QJsonDocument>
#include <QNetworkAccessManager>
#include <QNetworkDiskCache>
#include <QNetworkReply>
#include <QPointer>
#include <QStandardPaths>
#include <QUrl>
#include <QVector>

#include <algorithm>

namespace {

constexpr auto NameAttribute = QNetworkRequest::User;
constexpr char RequestId[] = "Idempotency-Key";
constexpr int LargeBody = 8 * 1024 * 1024;

QNetworkAccessManager *accessManager()
{
    static QPointer<QNetworkAccessManager> manager;
    if (!manager) {
        manager = new QNetworkAccessManager;
        // A request in progress is only cleaned up while there is an application object.
        qAddPostRoutine([] { delete manager; });
    }
    return manager;
}

void useDiskCache()
{
    // The cache is set up by the first download that is to be kept. The manager owns it from
    // setCache() on.
    if (accessManager()->cache())
        return;
    auto *cache = new QNetworkDiskCache;
    cache->setCacheDirectory(
        QStandardPaths::writableLocation(QStandardPaths::CacheLocation) + QStringLiteral("/downloads"));
    accessManager()->setCache(cache);
}

// A request whose answer was lost.
struct Unanswered
{
    QUrl url;
    QByteArray body;
    QByteArray id;
};
QVector<Unanswered> s_unanswered; // the latest, but those with a large body

QNetworkRequest withId(QNetworkRequest request, const QByteArray &body)
{
    // An id from setId() wins, and the list isn't searched then.
    if (request.hasRawHeader(RequestId))
        return request;
    const auto former = std::find_if(s_unanswered.begin(), s_unanswered.end(),
        [&](const Unanswered &lost) { return lost.url == request.url() && lost.body == body; });
    const bool isNew = former == s_unanswered.end();
    request.setRawHeader(RequestId, isNew ? KvoBaseUtils::createUuid().toLatin1() : former->id);
    // Taken out only after its id was read, since erase() invalidates the iterator. If this
    // attempt fails too, keepId() puts it back; meanwhile an equal request gets an id of its own.
    if (!isNew)
        s_unanswered.erase(former);
    return request;
}

void keepId(const QNetworkRequest &request, const QByteArray &body)
{
    constexpr int Most = 20;
    // With at most 20 entries of up to 8 MiB each, the bodies held here stay within 160 MiB.
    if (body.size() > LargeBody)
        return;
    s_unanswered.append({request.url(), body, request.rawHeader(RequestId)});
    if (s_unanswered.size() > Most)
        s_unanswered.removeFirst();
}

QNetworkRequest requestWith(const QUrl &url, const char *contentType)
{
    QNetworkRequest request = WebAccess::request(url);
    request.setHeader(QNetworkRequest::ContentTypeHeader, QLatin1String(contentType));
    return request;
}

QByteArray jsonOf(const QVariant &value)
{
    // Whole numbers are written from their text: as a double, 9007199254740993 would become
    // 9007199254740992.
    switch (value.userType()) {
    case QMetaType::Int:
    case QMetaType::UInt:
    case QMetaType::LongLong:
    case QMetaType::ULongLong:
        return value.toString().toUtf8(); // Qt writes them as floating point
    default:
        // A document holds an array or an object, not a bare value. So the value is wrapped and
        // the brackets are cut off again: ["a"] has 5 characters, and mid(1, 3) leaves "a" with
        // its quotes and escapes.
        const QByteArray list
            = QJsonDocument(QJsonArray{QJsonValue::fromVariant(value)}).toJson(QJsonDocument::Compact);
        return list.mid(1, list.size() - 2);
    }
}

} // namespace

QNetworkRequest WebAccess::request(const QUrl &url)
{
    QNetworkRequest request(url);
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::NoLessSafeRedirectPolicy);
    // Off unless get() turns it on for isKept: the manager is shared, so once it has a cache,
    // other answers would be stored as well.
    request.setAttribute(QNetworkRequest::CacheSaveControlAttribute, false);
    // Counts the time in which no byte moves, 30 seconds by default, so a long download that keeps
    // flowing doesn't run into it.
    request.setTransferTimeout(
        KvoSettings::instance()->getSetting(QStringLiteral("Network/TimeoutMs"), 30000).toInt());
    return request;
}

QNetworkReply *WebAccess::get(const QUrl &url, Packing packing, bool isKept)
{
    QNetworkRequest get = request(url);
    if (isKept) {
        useDiskCache();
        get.setAttribute(QNetworkRequest::CacheSaveControlAttribute, true);
    }
    if (packing == Unpacked)
        get.setRawHeader("Accept-Encoding", "identity"); // Qt leaves the answer as it is
    return accessManager()->get(get);
}

QNetworkReply *WebAccess::getRest(const QUrl &url, qint64 first, const QByteArray &version)
{
    QNetworkRequest get = request(url);
    get.setRawHeader("Accept-Encoding", "identity");
    // Offsets count from 0: with 1000 bytes there already, first is 1000 and "bytes=1000-" starts
    // at the next one.
    get.setRawHeader("Range", "bytes=" + QByteArray::number(first) + '-');
    // If the version no longer matches, the server ignores the range and sends everything with
    // status 200 instead of 206. The caller must look at the status before it appends.
    get.setRawHeader("If-Range", version);
    return accessManager()->get(get);
}

void WebAccess::post(const QNetworkRequest &request, const QByteArray &body,
    std::function<void(const ResponsePod &)> done, std::function<void(quint64, quint64)> progress)
{
    // Captures copies, because on another thread post() may have returned before this runs.
    const auto send = [=] {
        QNetworkReply *reply = accessManager()->post(withId(request, body), body);
        if (body.size() > LargeBody) {
            // A copy of its own, since one of the constant parameter could not be moved.
            const auto free = [body = body]() mutable { freeInBackground(std::move(body)); };
            // Queued, so that it runs when the reply is gone together with its finished handler,
            // which shares the same bytes. Only the last holder of a QByteArray really frees it.
            QObject::connect(
                reply, &QObject::destroyed, QCoreApplication::instance(), free, Qt::QueuedConnection);
        }
        if (progress)
            QObject::connect(reply, &QNetworkReply::uploadProgress, reply, progress);
        QObject::connect(reply, &QNetworkReply::finished, reply, [reply, body, done] {
            // Deferred, as the reply is the sender of this signal and is still read below.
            reply->deleteLater();
            const QByteArray answer = reply->isOpen() ? reply->readAll() : QByteArray();
            const int error = errorOf(*reply, answer.size());
            // Before done, so that a retry started from within done already finds the id. Each
            // error counts here, an HTTP error status included, since Qt reports that through
            // error() too.
            if (error != QNetworkReply::NoError)
                keepId(reply->request(), body);
            done(ResponsePod(error, reply->errorString(), answer));
        });
    };
    // Runs at once when the caller is on the application's thread, else through its event loop.
    QMetaObject::invokeMethod(QCoreApplication::instance(), send);
}

void WebAccess::setId(QNetworkRequest &request, const QString &id)
{
    request.setRawHeader(RequestId, id.toLatin1());
}

void WebAccess::setName(QNetworkRequest &request, const QString &name)
{
    request.setAttribute(NameAttribute, name);
}

void WebAccess::cancel(const QString &name)
{
    // The replies are children of the manager. findChildren() returns a list of its own, so
    // requests that a done callback starts during abort() don't disturb the loop.
    for (QNetworkReply *reply : accessManager()->findChildren<QNetworkReply *>()) {
        if (reply->request().attribute(NameAttribute) == name)
            reply->abort();
    }
}

QNetworkRequest WebAccess::formRequest(const QUrl &url)
{
    return requestWith(url, "application/x-www-form-urlencoded");
}

QByteArray WebAccess::formBody(const QMap<QString, QVariant> &fields)
{
    QByteArrayList parts;
    // Keys and values are escaped before they are joined, so "x&y" under the key a becomes
    // a=x%26y. The map is sorted by key: equal fields give equal bytes, by which withId()
    // recognizes a repeated request.
    for (auto field = fields.begin(); field != fields.end(); ++field)
        parts
            += QUrl::toPercentEncoding(field.key()) + '=' + QUrl::toPercentEncoding(field.value().toString());
    return parts.join('&');
}

QNetworkRequest WebAccess::jsonRequest(const QUrl &url)
{
    return requestWith(url, "application/json");
}

QByteArray WebAccess::jsonBody(const QMap<QString, QVariant> &fields)
{
    QByteArrayList members;
    // Keys go through jsonOf() as well, which quotes and escapes them: id with 7 and name with "a"
    // give {"id":7,"name":"a"}.
    for (auto field = fields.begin(); field != fields.end(); ++field)
        members += jsonOf(field.key()) + ':' + jsonOf(field.value());
    return '{' + members.join(',') + '}';
}

int WebAccess::errorOf(const QNetworkReply &reply, qint64 received)
{
    // What ends a request early is its own time limit, or cancel(), which is answered like it.
    if (reply.error() == QNetworkReply::OperationCanceledError)
        return QNetworkReply::TimeoutError;
    if (reply.error() != QNetworkReply::NoError)
        return reply.error();

    // Qt does not always notice that the connection broke off.
    const QVariant length = reply.header(QNetworkRequest::ContentLengthHeader);
    // Without a Content-Length, as in a chunked answer, there is nothing to compare and the reply
    // counts as whole. With 1000 bytes announced and 600 received, it counts as broken off.
    const bool isWhole = !length.isValid() || received == length.toLongLong();
    return isWhole ? QNetworkReply::NoError : QNetworkReply::RemoteHostClosedError;
}
