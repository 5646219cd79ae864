#pragma once

#include "picturecodec.h"

#include <LinkEngine/livestream.h>

#include <QFutureWatcher>
#include <QQueue>

// The pictures of a member's stream, decoded on another thread.
class PictureReceiver final : public QObject
{
    Q_OBJECT

public:
    PictureReceiver(quint64 uid, const QByteArray &kind, QObject *parent = nullptr);

signals:
    void shown(const QImage &picture);

private:
    struct Part
    {
        QByteArray data;
        bool isComplete;
    };

    void watch();
    void take(const QByteArray &data, bool isComplete);
    void catchUp();
    void decodeNext();

    const quint64 m_uid;
    const QByteArray m_kind;
    std::unique_ptr<StreamWatch> m_watch;
    const std::shared_ptr<PictureCodec::Decoder> m_decoder; // with the work that runs
    QFutureWatcher<QImage> m_work;
    QQueue<Part> m_waiting;
    bool m_needsComplete = true; // one without those before it
    bool m_isDecoding = false; // until the result is taken
};
