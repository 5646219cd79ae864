#pragma once

#include <QPixmap>
#include <QWidget>

#include <memory>

class OpenAudioRecv;
class ScreenShareReceiver;

// The phone that another member mirrors.
class ScreenMirrorRecWidget final : public QWidget
{
    Q_OBJECT

public:
    ScreenMirrorRecWidget(quint64 senderUid, uchar senderClientId, uchar localClientId, QWidget *parent);
    ~ScreenMirrorRecWidget() override;

    void startReceive();
    void stopReceive();
    bool isStarted() const { return m_started; }

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    void onWinChange(int width, int height);
    void onCellDraw(const QRect &rect, const QPixmap &pixmap);
    void clear();
    void fitPicture();

    const quint64 m_senderUid;
    const uchar m_senderClientId;
    const uchar m_localClientId;
    QSize m_shareSize; // invalid until the first picture
    QPixmap m_fullPixmap; // as it was sent
    QPixmap m_scaledPixmap; // as large as this widget, with the picture in it
    std::unique_ptr<ScreenShareReceiver> m_receiver; // while it is started
    std::unique_ptr<OpenAudioRecv> m_sound;
    bool m_started = false;
};
