#pragma once

#include <QWidget>

#include <memory>

class ControlCenterBackground;
enum class MirrorOP;

namespace Ui {
class KvoMirrorSettingWidget;
}

// Sound and privacy of casting. All choices are settings of the client: "MirroPlaySound", "MirroShareSound"
// and, for each user of this computer, "AllowMirrorSetting" (0: every device may cast, 1: while the window is
// open, 2: after a question).
class KvoMirrorSettingWidget final : public QWidget
{
    Q_OBJECT

public:
    explicit KvoMirrorSettingWidget(QWidget *parent); // a popup of it, for the caller to size and place
    ~KvoMirrorSettingWidget() override;

    void setRatio(float ratio); // call it also once the popup is shown

signals:
    // 0: off. Not for the choices that were stored before.
    void playSoundStateChanged(int state);
    void shareSoundStateChanged(int state);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void obey(MirrorOP op, bool on);

    const std::unique_ptr<Ui::KvoMirrorSettingWidget> ui;
    ControlCenterBackground *m_background = nullptr;
};
