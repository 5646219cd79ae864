#pragma once

#include <QImage>
#include <QObject>
#include <QPixmap>

#include <memory>

class PictureReceiver;

// The picture that another member's ScreenShareCapture sends, as the rectangles that change.
class ScreenShareReceiver final : public QObject
{
    Q_OBJECT

public:
    ScreenShareReceiver(QObject *parent, quint64 classroomId, quint64 uid, uchar, ushort shareType, ushort,
        uchar sharerClientId, uchar localClientId);
    ~ScreenShareReceiver() override;

signals:
    void SSWinChange(ushort width, ushort height, ushort); // before the first rectangle; never empty
    void SSCellDraw(ushort, QRect rect, QPixmap picture); // in pixels of the sender's picture

private:
    void show(const QImage &picture);

    const std::unique_ptr<PictureReceiver> m_receiver;
    QImage m_last;
};
