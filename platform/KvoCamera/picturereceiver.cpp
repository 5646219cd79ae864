#include "picturereceiver.h"

#include <QtConcurrent>

namespace {

// More of them wait after this program stood still, or when it is too slow: a complete one is there sooner.
constexpr int MostWaiting = 8;

} // namespace

PictureReceiver::PictureReceiver(quint64 uid, const QByteArray &kind, QObject *parent)
    : QObject(parent)
    , m_uid(uid)
    , m_kind(kind)
    , m_decoder(std::make_shared<PictureCodec::Decoder>())
{
    connect(&m_work, &QFutureWatcherBase::finished, this, [this] {
        m_isDecoding = false;
        const QImage picture = m_work.result();
        const bool beginsAnew = m_needsComplete || (!m_waiting.isEmpty() && m_waiting.head().isComplete);
        if (!picture.isNull() && (beginsAnew || m_waiting.isEmpty()))
            emit shown(picture);
        else if (picture.isNull() && !beginsAnew)
            watch();
        decodeNext();
    });
    watch();
}

void PictureReceiver::watch()
{
    m_waiting.clear();
    m_needsComplete = true;
    auto watch = std::make_unique<StreamWatch>(m_uid, m_kind);
    connect(watch.get(), &StreamWatch::picture, this, &PictureReceiver::take);
    m_watch = std::move(watch); // the one before ends now: the source has a watcher all the time
}

void PictureReceiver::take(const QByteArray &data, bool isComplete)
{
    if (isComplete)
        m_waiting.clear(); // nothing before it is needed any more
    else if (m_needsComplete)
        return; // it was on its way before
    m_needsComplete = false;
    m_waiting.enqueue({data, isComplete});
    if (m_waiting.size() > MostWaiting)
        QMetaObject::invokeMethod(this, &PictureReceiver::catchUp, Qt::QueuedConnection);
    decodeNext();
}

void PictureReceiver::catchUp()
{
    if (m_waiting.size() > MostWaiting)
        watch();
}

void PictureReceiver::decodeNext()
{
    if (m_isDecoding || m_waiting.isEmpty())
        return;
    m_isDecoding = true;
    m_work.setFuture(QtConcurrent::run([decoder = m_decoder, part = m_waiting.dequeue()] {
        return decoder->decode(part.data, part.isComplete);
    }));
}
