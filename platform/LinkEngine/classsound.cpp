/*
 * Shares this member's sound while at least one key is set. The keys decide whether a stream is
 * offered, its source tells whether somebody watches, and updateWanted() turns both into the flag
 * that playing threads read. What they give to send() is encoded and sent on the thread of this
 * object, behind one byte that names the source.
 */
#include "classsound.h"

#include "model.h"

#include <QCoreApplication>

ClassSound::ClassSound()
{
    moveToThread(QCoreApplication::instance()->thread()); // the first to ask may be a thread that plays
}

ClassSound *ClassSound::instance()
{
    static ClassSound instance;
    return &instance;
}

void ClassSound::setShared(const QString &key, bool shared)
{
    const QPointer<Model> model = Model::getInstance();
    if (!model)
        return;
    if (shared)
        m_keys.insert(key);
    else
        m_keys.remove(key);

    if (m_keys.isEmpty()) {
        m_source.reset();
    } else if (!m_source) {
        m_source = std::make_unique<StreamSource>(Stream);
        connect(m_source.get(), &StreamSource::completeWanted, this, &ClassSound::updateWanted);
        connect(m_source.get(), &StreamSource::unwatched, this, &ClassSound::updateWanted);
        connect(model, &QObject::destroyed, this, &ClassSound::endClass, Qt::UniqueConnection);
    }
    updateWanted();
}

void ClassSound::endClass()
{
    m_keys.clear();
    m_source.reset();
    updateWanted();
}

void ClassSound::updateWanted()
{
    const bool isWanted = m_source && m_source->isWatched();
    // Drops all encoders, so each source begins with a new one when sound is wanted again.
    if (!isWanted)
        m_encoders.clear();
    // completeWanted may come again while the stream is watched already; comparing with the
    // exchanged value keeps wantedChanged to real changes.
    if (m_isWanted.exchange(isWanted) != isWanted)
        emit wantedChanged(isWanted);
}

quint8 ClassSound::newSource()
{
    // The first number is 1; after 255 comes 0, and then the numbers come round again.
    static std::atomic<quint8> last = 0;
    return ++last;
}

void ClassSound::send(quint8 source, const QByteArray &pcm)
{
    if (!m_isWanted)
        return;
    QMetaObject::invokeMethod(
        this,
        [this, source, pcm] {
            // Asked again, as the call may have waited in the queue while the class ended:
            // m_source is null then.
            if (!m_isWanted)
                return;
            for (const QByteArray &packet : m_encoders[source].encode(pcm))
                m_source->sendSound(char(source) + packet);
        },
        Qt::AutoConnection);
}
