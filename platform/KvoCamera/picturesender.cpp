/*
 * Sends a changing picture to a stream's watchers, one at a time. show(), a watcher's request and
 * the pace timer lead to sendNext(), which starts the encoder on another thread once the picture
 * is new, the pace allows it, no encoding runs and the line is idle. onEncoded() sends the result
 * and tries again. Meanwhile m_picture may be replaced, so what comes too fast is skipped.
 */
#include "picturesender.h"

#include <QtConcurrent>

namespace {

constexpr int BetweenPicturesMs = 66;
constexpr int RetryMs = 10; // while the picture before is on its way
constexpr int StandsStillMs = 500;

} // namespace

PictureSender::PictureSender(const QByteArray &kind, QObject *parent)
    : QObject(parent)
    , m_source(kind)
    , m_encoder(std::make_shared<PictureCodec::Encoder>())
{
    m_pace.setSingleShot(true);
    connect(&m_pace, &QTimer::timeout, this, &PictureSender::sendNext);
    connect(&m_work, &QFutureWatcherBase::finished, this, &PictureSender::onEncoded);
    m_moves.setSingleShot(true);
    m_moves.setInterval(StandsStillMs);
    connect(&m_moves, &QTimer::timeout, this, &PictureSender::sharpen);
    connect(&m_source, &StreamSource::completeWanted, this, [this](bool hasMissed) {
        m_quality.onCompleteWanted(hasMissed);
        m_needsComplete = true;
        m_isNew = true;
        emit wanted(); // perhaps there is a newer picture
        sendNext();
    });
}

PictureSender::~PictureSender() = default;

void PictureSender::show(const QImage &picture)
{
    m_picture = picture;
    m_isNew = true;
    // Each picture starts the 500 ms anew, so sharpen() runs only once they stop coming.
    m_moves.start();
    sendNext();
}

void PictureSender::setPaused(bool paused)
{
    m_isPaused = paused;
    sendNext();
}

void PictureSender::sendComplete()
{
    m_needsComplete = true;
    m_isNew = true;
    sendNext();
}

void PictureSender::sendNext()
{
    if (m_isPaused || !isWatched()) {
        m_isLineBusy = false; // nobody looks when it is free again
        return;
    }
    if (!m_isNew || m_picture.isNull() || m_pace.isActive() || m_isEncoding)
        return;
    if (!m_source.isIdle()) {
        m_isLineBusy = true;
        m_pace.start(RetryMs);
        return;
    }
    // The line was busy at the last look, so the time since onEncoded() tells roughly how long
    // that picture took.
    if (std::exchange(m_isLineBusy, false))
        m_quality.onSent(m_sinceSent.elapsed());
    m_isNew = false;
    m_isEncoding = true;
    m_pace.start(BetweenPicturesMs);
    const bool isComplete = std::exchange(m_needsComplete, false);
    // A null image differs from the one to send, so a complete picture is encoded even if nothing
    // has changed.
    const QImage before = isComplete ? QImage() : m_sent;
    m_sent = m_picture;
    const int quality = m_moves.isActive() ? m_quality.factor() : PictureCodec::Encoder::Sharp;
    m_isCoarse = quality > PictureCodec::Encoder::Sharp;
    m_work.setFuture(
        QtConcurrent::run([encoder = m_encoder, picture = m_picture, before, isComplete, quality] {
            return picture == before ? Encoded() : Encoded(encoder->encode(picture, isComplete, quality));
        }));
}

// The last picture once more, when it stays.
void PictureSender::sharpen()
{
    if (!m_isCoarse)
        return;
    // Else the work would find the picture the same as before and skip it.
    m_sent = QImage();
    m_isNew = true;
    sendNext();
}

void PictureSender::onEncoded()
{
    m_isEncoding = false;
    m_sinceSent.start();
    const Encoded picture = m_work.result();
    const bool isSent
        = !picture || (!picture->data.isEmpty() && m_source.sendPicture(picture->data, picture->isComplete));
    // Later packets would build on a picture that the watchers never got, so a complete one must
    // follow.
    if (!isSent && isWatched())
        sendComplete();
    sendNext();
}
