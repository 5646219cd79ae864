#pragma once

#include "mediawindowbase/mediawindowbase.h"

class QBoxLayout;
class QLabel;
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
    ~MediaAudioShowWidget() override;

    // mediaPath: on the web server. extraInfo: the others get it as it is.
    void openAudio(const QString &fileId, const QString &fileName, const QString &mediaPath,
        const QRect &area, const QString &extraInfo);

    void setMaximum(bool maximum) override;
    void closeNoticeWhileMaskedByOther(QSharedPointer<OpaqueCommonPod> context) override;

protected:
    bool mayOperate() const override;
    void showError(const KVOAVPlayerError &error) override;
    double speed() const override { return double(m_speed); }
    void fitControls() override;
    void updateControls() override;
    void showState(emPlayState state) override;

    void writeTail(StatusWriter &status) override;
    bool readTail(StatusReader &status, const Received &received) override;

    void resizeEvent(QResizeEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void initControlWidget();
    void takeBarIntoClassroomFrame();
    void setBarHeight(int height); // in the electronic classroom
    bool isSliderInControlRow() const;
    void updateSliderLayout(bool maximum);
    void initSpeed();
    void initCenterPlayButton();

    void open(const QRect &area);
    void onSpeedChanged(float speed);
    void setSpeed(float speed);
    void updateSpeedButton();
    bool isNarrow() const;

    QString m_extraInfo;
    float m_speed = 1;
    QTimer m_loadAgain; // what has never loaded

    QToolButton *m_speedButton;
    QToolButton *m_moreButton;
    QSpeedWidget *m_speedWidget;
    QSpeedAndRepeatWidget *m_speedAndRepeatWidget;
    QPushButton *m_centerPlayButton;
    QWidget *m_audiobottomWidget;
    QBoxLayout *m_bottomLayout; // the slider over the buttons
    QBoxLayout *m_controlRowLayout;
    QLabel *m_dividerLabel = nullptr;
};
