#include "cloudconnection.h"

#include <QTimer>
#include <QUrl>
#include <QUrlQuery>

namespace {

constexpr int SlowStepMs = 20;

void addFields(const QString &query, CloudRequest &request)
{
    const auto items = QUrlQuery(query).queryItems(QUrl::FullyDecoded);
    for (const auto &[name, value] : items)
        request.fields.insert(name, value);
}

CloudRequest parseHead(const QByteArray &head)
{
    QByteArrayList lines = head.split('\n');
    const QByteArrayList requestLine = lines.takeFirst().split(' ');
    const QUrl url = QUrl::fromEncoded(requestLine.value(1));

    CloudRequest request;
    request.method = requestLine.value(0);
    request.path = url.path(QUrl::FullyDecoded).mid(1);
    addFields(url.query(QUrl::FullyEncoded), request);
    for (const QByteArray &line : qAsConst(lines)) {
        const int colon = line.indexOf(':');
        request.headers.insert(line.left(colon).toLower(), line.mid(colon + 1).trimmed());
    }
    return request;
}

// "bytes=100-199", "bytes=100-" or "bytes=-100"
void cutToRange(const QByteArray &range, CloudAnswer &answer, QByteArray &contentRange)
{
    const QByteArrayList ends = range.mid(range.indexOf('=') + 1).split('-');
    const int size = answer.body.size();
    const bool isTail = ends.value(0).isEmpty();
    const int first = isTail ? qMax(0, size - ends.value(1).toInt()) : ends.value(0).toInt();
    const int last = isTail || ends.value(1).isEmpty() ? size - 1 : qMin(size - 1, ends.value(1).toInt());

    if (first > last) {
        answer.status = 416;
        answer.body.clear();
        contentRange = "bytes */" + QByteArray::number(size);
        return;
    }
    answer.status = 206;
    answer.body = answer.body.mid(first, last - first + 1);
    contentRange = "bytes " + QByteArray::number(first) + '-' + QByteArray::number(last) + '/'
        + QByteArray::number(size);
}

} // namespace

CloudConnection::CloudConnection(QTcpSocket *socket, CloudServer::Handler handler)
    : QObject(socket)
    , m_socket(socket)
    , m_handler(std::move(handler))
{
    connect(socket, &QTcpSocket::readyRead, this, [this] {
        m_received += m_socket->readAll();
        readRequests();
    });
    connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
}

void CloudConnection::readRequests()
{
    static const QByteArray endOfHead = "\r\n\r\n";

    const int headSize = m_received.indexOf(endOfHead);
    if (m_isAnswering || headSize < 0)
        return;

    CloudRequest request = parseHead(m_received.left(headSize));
    const int bodyStart = headSize + endOfHead.size();
    const int bodySize = request.headers.value("content-length").toInt();
    if (m_received.size() < bodyStart + bodySize)
        return;

    request.body = m_received.mid(bodyStart, bodySize);
    m_received.remove(0, bodyStart + bodySize);
    if (request.headers.value("content-type").startsWith("application/x-www-form-urlencoded"))
        addFields(QString::fromUtf8(request.body), request);

    m_isAnswering = true;
    const CloudAnswer answer = m_handler(request);
    const QByteArray range = request.headers.value("range");
    QTimer::singleShot(answer.delayMs, this, [this, answer, range] { send(answer, range); });
}

void CloudConnection::send(CloudAnswer answer, const QByteArray &range)
{
    QByteArray contentRange;
    if (!range.isEmpty() && answer.status == 200)
        cutToRange(range, answer, contentRange);

    QByteArray head = "HTTP/1.1 " + QByteArray::number(answer.status) + " \r\n";
    head += "Content-Type: " + answer.contentType + "\r\n";
    head += "Content-Length: " + QByteArray::number(answer.body.size()) + "\r\n";
    head += "Accept-Ranges: bytes\r\n";
    if (!contentRange.isEmpty())
        head += "Content-Range: " + contentRange + "\r\n";
    m_socket->write(head + "\r\n");
    sendBody(answer.cutAfter < 0 ? answer.body : answer.body.left(answer.cutAfter), answer);
}

void CloudConnection::sendBody(const QByteArray &body, const CloudAnswer &answer)
{
    const int step
        = answer.bytesPerSecond > 0 ? qMax(1, answer.bytesPerSecond * SlowStepMs / 1000) : body.size();
    m_socket->write(body.left(step));
    if (step < body.size()) {
        QTimer::singleShot(SlowStepMs, this, [=] { sendBody(body.mid(step), answer); });
        return;
    }
    if (answer.cutAfter >= 0) {
        m_socket->disconnectFromHost();
        return;
    }
    m_isAnswering = false;
    readRequests();
}
