/*
 * Takes blocks from one casting device, decodes its pictures away from the calling thread and
 * emits them while the device is shown. Pictures wait in m_waiting and are decoded one after the
 * other; the watcher brings each result back to onDecoded(), which starts the next. Whether a
 * picture is decoded or dropped, PictureSeen goes back for it, unless the connection is being
 * closed.
 */
#include "castingdevice.h"

#include "castsocket.h"

#include <QtConcurrent>

namespace {

constexpr quint32 LargestBlock = 64 * 1024 * 1024; // a picture of a 4K screen, with room to spare
constexpr int MostWaiting = 8; // no device sends more before it hears that they were seen
constexpr int MostDamaged = 20;

} // namespace

CastingDevice::CastingDevice(
    CastSocket *socket, const KvoAirPlayerSenderConnectionInfo &info, QObject *parent)
    : QObject(parent)
    , m_socket(socket)
    , m_info(info)
    , m_decoder(std::make_shared<PictureCodec::Decoder>())
{
    // The socket now dies with this object, and is no longer a direct child of the receiver, whose
    // stop() deletes those on their own.
    m_socket->setParent(this);
    m_socket->setLargestBlock(LargestBlock);
    connect(m_socket, &CastSocket::received, this, &CastingDevice::receive);
    connect(m_socket, &CastSocket::closed, this, &CastingDevice::left);
    connect(&m_work, &QFutureWatcherBase::finished, this, &CastingDevice::onDecoded);
    m_socket->send(CastSocket::Accepted);
}

void CastingDevice::setShown(bool shown)
{
    m_isShown = shown;
    // Pictures dropped here leave a gap that an incomplete one can't build on. They are still
    // answered, so that the device doesn't wait for them in vain.
    m_needsComplete = true;
    for (; !m_waiting.isEmpty(); m_waiting.removeFirst())
        m_socket->send(CastSocket::PictureSeen);
    m_socket->send(shown ? CastSocket::Show : CastSocket::Hide);
}

void CastingDevice::sendInput(const QByteArray &input)
{
    m_socket->send(CastSocket::Input, input);
}

void CastingDevice::receive(int kind, const QByteArray &data)
{
    switch (kind) {
    case CastSocket::ScreenSize:
        emit screenSize(data);
        break;
    case CastSocket::CompletePicture:
    case CastSocket::Picture:
        takePicture({data, kind == CastSocket::CompletePicture});
        break;
    case CastSocket::Sound:
        if (m_isShown)
            emit sound(data);
        break;
    default:
        m_socket->close(); // no device says this
    }
}

void CastingDevice::takePicture(const Part &part)
{
    // The picture being decoded has left the queue already: with it and eight waiting, another one
    // ends the connection.
    if (m_waiting.size() >= MostWaiting) {
        m_socket->close();
        return;
    }
    if (!m_isShown || (m_needsComplete && !part.isComplete)) {
        m_socket->send(CastSocket::PictureSeen);
        return;
    }
    m_needsComplete = false;
    m_waiting.enqueue(part);
    decodeNext();
}

void CastingDevice::decodeNext()
{
    // One at a time, as the decoder is shared by successive runs and the pictures must reach it in
    // order.
    if (m_isDecoding || m_waiting.isEmpty())
        return;
    m_isDecoding = true;
    // The work holds its own share of the decoder, so this object may be deleted while it runs.
    m_work.setFuture(QtConcurrent::run([decoder = m_decoder, part = m_waiting.dequeue()] {
        return decoder->decode(part.data, part.isComplete);
    }));
}

void CastingDevice::onDecoded()
{
    m_isDecoding = false;
    m_socket->send(CastSocket::PictureSeen);
    const QImage image = m_work.result();
    // A good picture sets the count back to 0; the 21st failure in a row closes the connection.
    m_damaged = image.isNull() ? m_damaged + 1 : 0;
    if (m_damaged > MostDamaged) {
        m_socket->close();
        return;
    }
    if (m_isShown && !image.isNull())
        emit picture(image);
    else if (m_isShown && !m_needsComplete)
        setShown(true); // from a complete one on
    decodeNext();
}
