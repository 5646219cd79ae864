#pragma once

#include "livescreen/streamshare.h"

#include <QPixmap>
#include <QPointer>
#include <QTimer>
#include <QWidget>

#include <functional>
#include <memory>

class KvoLiveScreenMonitor;
class KvoShareVideoPlayer;
class LoadingSpinnerWidget;
class OpenAudioRecv;
class QLayout;
class QScrollArea;
class QtDesktopSharePlayer;
class ScreenShareReceiver;
class SharerGone;

// Lies over a page's picture until there is one.
class webShareLoading final : public QWidget
{
    Q_OBJECT

public:
    explicit webShareLoading(QWidget *parent);

    void startLoading();
    void stopLoading();

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    LoadingSpinnerWidget *m_spinner;
};

// Shows the page that another member shares (WebShareSenderBase), as a stream or in cells.
class WebShareReceiverWidgetBase : public QWidget
{
    Q_OBJECT

public:
    explicit WebShareReceiverWidgetBase(QWidget *parent);
    ~WebShareReceiverWidgetBase() override;

    QWidget *initPlayer(QLayout *layout); // puts the player into it
    void setSharePerson(quint64 uid, uchar sharerClientId, uchar localClientId);
    void tellWhenGone(quint64 uid, uchar clientId); // somebody else than is shown
    void stopWatching(); // until the next setSharePerson(); the last picture stays
    // Both in one, from anew.
    void startReceive(quint64 uid, uchar sharerClientId, QLayout *layout);
    void startReceive(quint64 uid, QLayout *layout);
    virtual void stopReceive(bool resetSharer);

    QWidget *playerWidget() const;
    QRect pictureRect() const; // in the player
    void setShowLoading(bool show) { m_showsLoading = show; }
    // What who sees the picture can do when its member has left.
    void offerToGoOn(const std::function<bool()> &mayGoOn, const std::function<void()> &goOn,
        bool needsAuthority = false); // see SharerGone

    // For the client, as the signals are: it may show a picture stretched, here it never is.
    double xRatio() const { return 1.0; }
    double yRatio() const { return 1.0; }

signals:
    void emitRatioChanged(double ratio); // the sharer's pixels in one of these
    void emitScaleRatioChanged(double xRatio, double yRatio);

protected:
    virtual void initShareType() { m_share = PageShare(); }
    virtual void adjustWhiteBoard() { } // pictureRect() has changed

    void mousePressEvent(QMouseEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void updateRatio(); // fits a picture in cells to this widget

    PageShare m_share;
    quint64 m_sharerUid = 0;
    uchar m_sharerClientId = 0;

private:
    void updatePlayerSize(int shareAreaWidth, int shareAreaHeight);
    void updateCell(QRect rect, const QPixmap &pixmap);
    bool computeRatio(); // false: there is no size yet to show the picture in
    QPixmap scaled(const QPixmap &picture, const QSize &size, Qt::TransformationMode mode) const;
    void showCanvas(Qt::TransformationMode mode);
    void startStream(quint64 uid);
    void startCells(quint64 uid, uchar localClientId);
    void showLoading();
    void stopLoading();
    void followPicture();
    SharerGone *gone();

    QPointer<QScrollArea> m_scrollArea;
    QPointer<KvoShareVideoPlayer> m_cellPlayer;
    QPointer<ScreenShareReceiver> m_cellReceiver;
    QPointer<KvoLiveScreenMonitor> m_streamMonitor;
    QPointer<QtDesktopSharePlayer> m_streamPlayer;
    std::unique_ptr<OpenAudioRecv> m_audio; // goes on until another person is shown
    QSize m_shareSize;
    QPixmap m_canvas; // the whole picture, in the sharer's pixels
    double m_ratio = 1.0; // the sharer's pixels in one of these
    QTimer m_pullTimer;
    QPointer<webShareLoading> m_loading;
    QPointer<SharerGone> m_gone; // beside this widget
    bool m_showsLoading = false;
    QRect m_pictureRect; // as last told
};
