/*
 * Reads HTTP requests from a socket, has the handler answer them, and sends the answers in the
 * order of the requests. readRequests() gathers head and body over as many calls as it takes,
 * answer() waits for results that come later, and send() writes the head and leaves the body to
 * sendBody(). m_isAnswering holds back the next request until the body is out; then sendBody()
 * calls readRequests() again. Everything is driven by signals and timers of one thread, so no step
 * may block.
 */
#include "cloudconnection.h"

#include <QBuffer>
#include <QDateTime>
#include <QFile>
#include <QFileInfo>
#include <QJsonDocument>
#include <QJsonObject>
#include <QUrl>
#include <QUrlQuery>

#include <algorithm>

namespace {

constexpr int SlowStepMs = 20;
constexpr int NewsStepMs = 10;
// Limits the socket's read buffer, a single read from the body, and what may wait in the socket
// before more is added.
constexpr int StepSize = 256 * 1024;
constexpr int LongestSilenceMs = 60'000; // of a client whose request has no end: it fills the memory
constexpr int LongestHead = 64 * 1024;
constexpr qint64 LongestBody = 1024 * 1024 * 1024;
constexpr qint64 MostAwaited = 3 * LongestBody; // of all clients together
constexpr qint64 LongestForeignBody = 1024 * 1024; // which is refused anyway

void addFields(const QString &query, CloudRequest &request)
{
    const auto items = QUrlQuery(query).queryItems(QUrl::FullyDecoded);
    for (const auto &[name, value] : items)
        request.fields.insert(name, value);
}

void addFields(const QJsonObject &values, CloudRequest &request)
{
    // A number arrives as its text, 5 as "5". An object or a list within has no such text and
    // arrives empty.
    for (auto value = values.begin(); value != values.end(); ++value)
        request.fields.insert(value.key(), value.value().toVariant().toString());
}

CloudRequest parseHead(const QByteArray &head)
{
    QByteArrayList lines = head.split('\n');
    const QByteArrayList requestLine = lines.takeFirst().split(' ');
    // "GET /a/b?x=1 HTTP/1.1" gives the path "a/b" and the field x = 1. A missing part is empty.
    const QUrl url = QUrl::fromEncoded(requestLine.value(1));

    CloudRequest request;
    request.method = requestLine.value(0);
    request.path = url.path(QUrl::FullyDecoded).mid(1);
    // Still encoded, so that a %26 within a value doesn't split it; addFields() decodes after the
    // split.
    addFields(url.query(QUrl::FullyEncoded), request);
    for (const QByteArray &line : qAsConst(lines)) {
        const int colon = line.indexOf(':');
        // Names are kept in lower case, as clients write them in any case. trimmed() also takes
        // the \r that the split at \n leaves.
        request.headers.insert(line.left(colon).toLower(), line.mid(colon + 1).trimmed());
    }
    return request;
}

// Both ends are included. When first is greater than last, nothing of the body lies in the range.
struct Range
{
    qint64 first = 0;
    qint64 last = 0;
};

// "bytes=100-199", "bytes=100-" or "bytes=-100"
Range parseRange(const QByteArray &range, qint64 size)
{
    // Of 1000 bytes, "100-199" gives 100 to 199, "100-" gives 100 to 999 and "-100" gives 900 to
    // 999. "1500-" gives 1500 to 999, which send() answers with 416.
    const QByteArrayList ends = range.mid(range.indexOf('=') + 1).split('-');
    if (ends.value(0).isEmpty())
        return {qMax<qint64>(0, size - ends.value(1).toLongLong()), size - 1};
    return {ends.value(0).toLongLong(),
        ends.value(1).isEmpty() ? size - 1 : qMin(size - 1, ends.value(1).toLongLong())};
}

QByteArray entityTag(const CloudAnswer &answer)
{
    if (!answer.version.isEmpty())
        return '"' + answer.version + '"';
    const QFileInfo file(answer.bodyFile);
    return '"' + QByteArray::number(file.size()) + '-'
        + QByteArray::number(file.lastModified().toMSecsSinceEpoch()) + '"';
}

} // namespace

CloudConnection::CloudConnection(QTcpSocket *socket, CloudServer::Handler handler)
    : QObject(socket)
    , m_socket(socket)
    , m_handler(std::move(handler))
{
    m_silence.setSingleShot(true);
    m_silence.setInterval(LongestSilenceMs);
    connect(&m_silence, &QTimer::timeout, socket, &QTcpSocket::abort);
    socket->setReadBufferSize(StepSize); // a client that sends on before it has its answer waits
    connect(socket, &QTcpSocket::readyRead, this, &CloudConnection::readRequests);
    connect(socket, &QTcpSocket::bytesWritten, this, [this] {
        // A slowed answer is paced by the timer in sendBody(); going on here as well would make it
        // faster than asked.
        if (m_answer.bytesPerSecond == 0)
            sendBody();
    });
    connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
}

bool CloudConnection::readHead()
{
    static const QByteArray endOfHead = "\r\n\r\n";

    m_received += m_socket->readAll();
    if (m_received.isEmpty())
        return false;
    // Begins anew with each part that arrives, so it measures silence and not the length of the
    // whole request.
    m_silence.start();
    const int headSize = m_received.indexOf(endOfHead);
    if (headSize < 0) {
        if (m_received.size() > LongestHead)
            m_socket->abort();
        return false;
    }
    m_begun = parseHead(m_received.left(headSize));
    // What follows the head stays in m_received: the start of the body or the next request.
    m_received.remove(0, headSize + endOfHead.size());
    return true;
}

void CloudConnection::readRequests()
{
    // Between two requests the connection may rest without limit; the timer starts again once part
    // of a request is there.
    m_silence.stop();
    if (m_isAnswering || (!m_begun && !readHead()))
        return;

    // Without the header this is 0, and the request is complete with its head.
    const qint64 bodySize = m_begun->headers.value("content-length").toLongLong();
    if (bodySize < 0 || bodySize > (m_begun->isForeign() ? LongestForeignBody : LongestBody)) {
        m_socket->abort();
        return;
    }
    QByteArray &body = m_begun->body;
    body.reserve(int(bodySize)); // a film is too long to copy it while others wait
    // First what came along with the head, then straight from the socket, and never past the
    // body's end. With a body of 10 bytes and 14 received, 4 stay for the next request. In later
    // calls m_received is empty, so the two lines change nothing.
    body += m_received.left(int(bodySize) - body.size());
    m_received.remove(0, body.size());
    body += m_socket->read(bodySize - body.size());
    if (body.size() < bodySize) {
        m_silence.start();
        awaitBody(bodySize);
        return;
    }
    m_awaited = 0;

    CloudRequest request = *std::exchange(m_begun, std::nullopt);
    // In forms a plus is a space, which QUrlQuery doesn't know: "a+b%2Bc" has to become "a b+c".
    if (request.headers.value("content-type").startsWith("application/x-www-form-urlencoded"))
        addFields(QString::fromUtf8(request.body).replace(QLatin1Char('+'), QLatin1String("%20")), request);
    if (request.headers.value("content-type").startsWith("application/json"))
        addFields(QJsonDocument::fromJson(request.body).object(), request);

    // readHead() may have started it just now, and a client that waits for its answer is rightly
    // silent.
    m_silence.stop();
    m_isAnswering = true;
    const CloudAnswer answer = m_handler(request);
    m_range = request.headers.value("range");
    m_rangeVersion = request.headers.value("if-range");
    QTimer::singleShot(answer.delayMs, this, [this, answer] { this->answer(answer); });
}

// Bodies lie in the memory until they are whole, which takes an honest client a moment. When there are too
// many, the oldest connections end.
void CloudConnection::awaitBody(qint64 size)
{
    // Called for each part of the same body: the time must stay that of its beginning, or a slow
    // client would always seem new.
    if (m_awaited == size)
        return;
    m_awaited = size;
    m_awaitedSince.start();
    // Finds the other connections through the parent that their sockets share.
    auto all = m_socket->parent()->findChildren<CloudConnection *>();
    std::sort(all.begin(), all.end(),
        [](const auto *one, const auto *other) { return other->m_awaitedSince < one->m_awaitedSince; });
    // Youngest first, by announced size. Of four bodies of 1 GiB the three youngest just fit, and
    // the oldest is ended. abort() deletes its socket only later, so the list stays valid.
    qint64 sum = 0;
    for (const CloudConnection *each : qAsConst(all)) {
        sum += each->m_awaited;
        if (each->m_awaited > 0 && sum > MostAwaited)
            each->m_socket->abort();
    }
}

void CloudConnection::answer(const CloudAnswer &answer)
{
    if (!answer.later)
        send(answer);
    else if (const std::optional<CloudAnswer> ready = answer.later())
        this->answer(*ready);
    else
        QTimer::singleShot(NewsStepMs, this, [this, answer] { this->answer(answer); });
}

void CloudConnection::send(const CloudAnswer &answer)
{
    m_answer = answer;
    QByteArray version;
    if (answer.bodyFile.isEmpty()) {
        auto body = std::make_unique<QBuffer>();
        body->setData(answer.body);
        m_body = std::move(body);
    } else {
        m_body = std::make_unique<QFile>(answer.bodyFile);
        version = entityTag(answer);
    }
    m_body->open(QIODevice::ReadOnly);
    m_left = m_body->size();

    QByteArray contentRange;
    // A client that holds part of another version gets the whole with 200, so it can't join pieces
    // of two files. Answers from memory have no version, so a range with If-Range gets the whole
    // there too.
    const bool isOfThis = m_rangeVersion.isEmpty() || m_rangeVersion == version;
    if (!m_range.isEmpty() && isOfThis && answer.status == 200) {
        const QByteArray size = QByteArray::number(m_left);
        // "bytes=100-199" of 1000 gives 206, 100 bytes and "bytes 100-199/1000".
        const auto [first, last] = parseRange(m_range, m_left);
        m_answer.status = first > last ? 416 : 206;
        m_left = qMax<qint64>(0, last - first + 1);
        m_body->seek(first);
        contentRange = first > last
            ? "bytes */" + size
            : "bytes " + QByteArray::number(first) + '-' + QByteArray::number(last) + '/' + size;
    }

    // The reason may be left out, but the space before it belongs to the status line.
    QByteArray head = "HTTP/1.1 " + QByteArray::number(m_answer.status) + " \r\n";
    head += "Content-Type: " + answer.contentType + "\r\n";
    head += "Content-Length: " + QByteArray::number(m_left) + "\r\n";
    head += "Accept-Ranges: bytes\r\n";
    head += "X-Content-Type-Options: nosniff\r\n"; // a text is no script, whoever asks for it as one
    if (!answer.location.isEmpty())
        head += "Location: " + answer.location + "\r\n";
    if (!version.isEmpty())
        head += "ETag: " + version + "\r\n";
    if (!contentRange.isEmpty())
        head += "Content-Range: " + contentRange + "\r\n";
    m_socket->write(head + "\r\n");
    // After the head, which still promises the full length: the client is to see an answer that
    // breaks off.
    if (answer.cutAfter >= 0)
        m_left = qMin(m_left, answer.cutAfter);
    sendBody();
}

// No more than the socket takes: a large file that a whole class fetches isn't kept once for each member.
void CloudConnection::sendBody()
{
    if (!m_body)
        return;
    const bool isSlow = m_answer.bytesPerSecond > 0;
    // 100000 bytes a second make 2000 for each step of 20 ms; very low rates still send one byte.
    const int step = isSlow ? qMax(1, m_answer.bytesPerSecond * SlowStepMs / 1000) : StepSize;
    while (m_left > 0 && m_socket->bytesToWrite() < StepSize) {
        const QByteArray bytes = m_body->read(qMin<qint64>(step, m_left));
        if (bytes.isEmpty()) { // the file has become shorter
            m_socket->abort();
            return;
        }
        m_socket->write(bytes);
        m_left -= bytes.size();
        if (isSlow && m_left > 0) {
            QTimer::singleShot(SlowStepMs, this, &CloudConnection::sendBody);
            return;
        }
    }
    if (m_left > 0)
        return; // until the socket has written

    // bytesWritten can still come for what was written last; without a body it does nothing.
    m_body.reset();
    if (m_answer.cutAfter >= 0) {
        m_socket->disconnectFromHost();
        return;
    }
    m_isAnswering = false;
    // The next request may already lie in the buffers, and no new readyRead would tell of it.
    readRequests();
}
