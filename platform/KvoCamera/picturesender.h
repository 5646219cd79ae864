#pragma once

#include "picturequality.h"

#include <LinkEngine/livestream.h>

#include <QFutureWatcher>
#include <QTimer>

#include <optional>

// Sends the pictures of something that changes to whoever watches: up to 15 a second, the newest first, and
// nothing while nobody watches or nothing changes. Encodes on another thread.
class PictureSender final : public QObject
{
    Q_OBJECT

public:
    explicit PictureSender(const QByteArray &kind, QObject *parent = nullptr);
    ~PictureSender() override;

    bool isWatched() const { return m_source.isWatched(); }
    void show(const QImage &picture);
    void setPaused(bool paused);
    void sendComplete(); // the last picture, whole

signals:
    void wanted(); // somebody has begun to watch, or missed some

private:
    using Encoded = std::optional<PictureCodec::Encoder::Picture>; // none: the same as before

    void sendNext();
    void sharpen();
    void onEncoded();

    StreamSource m_source;
    const std::shared_ptr<PictureCodec::Encoder> m_encoder; // with the work that runs
    QFutureWatcher<Encoded> m_work;
    QTimer m_pace;
    PictureQuality m_quality;
    QElapsedTimer m_sinceSent;
    bool m_isLineBusy = false; // since then
    QTimer m_moves; // until no new picture has come for a while
    QImage m_picture;
    QImage m_sent; // the last one
    bool m_isNew = false;
    bool m_needsComplete = true;
    bool m_isPaused = false;
    bool m_isCoarse = false; // the last one sent
    bool m_isEncoding = false; // until the result is taken: a watcher forgets that of work that is replaced
};
