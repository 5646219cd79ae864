#pragma once

#include "mediawindowbase.h"

class HoverPopup;
class QBoxLayout;
class QPushButton;
class QSpeedAndRepeatWidget;
class QSpeedWidget;
class QToolButton;

// Sound in class.
class MediaAudioShowWidget final : public MediaWindowBase
{
    Q_OBJECT

public:
    static constexpr QSize OpeningSize = QSize(400, 176); // of the content, in reference units

    // context: its first value is true when the sound was opened over another page. It then stays local.
    MediaAudioShowWidget(FileKey key, QWidget *parent, const QSharedPointer<OpaqueCommonPod> &context);

    // mediaPath: on the web server. extra: the others get it as it is.
    void openAudio(const QString &fileId, const QString &fileName, const QString &mediaPath,
        const QRect &area, const QString &extra);

    void setMaximum(bool maximum) override;
    void closeNoticeWhileMaskedByOther(QSharedPointer<OpaqueCommonPod> context) override;

public slots:
    void onFullScreenTriggered() override;

protected:
    bool mayOperate() const override;
    double speed() const override { return double(m_speed); }
    void updateRepeatButton() override;
    void updateControls() override;
    void showState(emPlayState state) override;

    void writeTail(StatusWriter &status) override;
    bool readTail(StatusReader &status, const Received &received) override;

    void resizeEvent(QResizeEvent *event) override;

private:
    QWidget *makeBar();
    void setBarHeight(int height); // in the electronic classroom
    void updateTimeText();
    void initSpeed();
    void initCenterButton();

    void open(const QRect &area);
    void onSpeedChosen(float speed);
    void setSpeed(float speed);
    bool isNarrow() const;

    QString m_extra;
    float m_speed = 1;

    QToolButton *m_speedButton;
    QToolButton *m_moreButton;
    QSpeedWidget *m_speedWidget;
    QSpeedAndRepeatWidget *m_speedAndRepeatWidget;
    QPushButton *m_centerButton;
    QBoxLayout *m_barLayout = nullptr; // the slider over the buttons
    QBoxLayout *m_buttonLayout = nullptr;
    QWidget *m_divider = nullptr;
    QWidget *m_bar;
};
