#include "picturereceiver.h"

#include <QtConcurrent>

PictureReceiver::PictureReceiver(quint64 uid, const QByteArray &kind, QObject *parent)
    : QObject(parent)
    , m_uid(uid)
    , m_kind(kind)
    , m_decoder(std::make_shared<PictureCodec::Decoder>())
{
    connect(&m_work, &QFutureWatcherBase::finished, this, [this] {
        m_isDecoding = false;
        const QImage picture = m_work.result();
        if (picture.isNull())
            watch(); // from a complete one on
        else if (m_waiting.isEmpty() || m_waiting.head().isComplete)
            emit shown(picture);
        decodeNext();
    });
    watch();
}

void PictureReceiver::watch()
{
    m_waiting.clear();
    m_watch.reset();
    m_watch = std::make_unique<StreamWatch>(m_uid, m_kind);
    connect(m_watch.get(), &StreamWatch::picture, this, [this](const QByteArray &data, bool isComplete) {
        if (isComplete)
            m_waiting.clear(); // nothing before it is needed any more
        m_waiting.enqueue({data, isComplete});
        decodeNext();
    });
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
