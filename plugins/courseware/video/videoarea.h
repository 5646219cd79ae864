#pragma once

#include <QTimer>
#include <QWidget>

class ErrorWidget;
class KvoAVPlayer;
class LoadingSpinnerWidget;
class QLabel;

// The picture of a player, in its proportions. Over it lies a cover while it doesn't play, a ring while it
// waits for its bytes, and what is wrong.
class VideoArea final : public QWidget
{
    Q_OBJECT

public:
    VideoArea(KvoAVPlayer *player, QWidget *parent); // before the player loads

    void setVideoSize(const QSize &size); // invalid: it fills the area
    void downloadPreviewImage(const QUrl &url);
    void showError(const QString &text); // until the player has loaded

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    void place();
    void updatePreviewLabel();

    KvoAVPlayer *const m_player;
    QSize m_videoSize;
    QLabel *m_previewLabel;
    ErrorWidget *m_errorWidget;
    LoadingSpinnerWidget *m_spinner;
    QTimer m_spinSoon;
};
