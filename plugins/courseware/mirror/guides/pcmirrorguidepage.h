#pragma once

#include <QWidget>

#include <memory>

class AppleGuidePage;
class PcMirrorSubPage;
class QPushButton;

namespace Ui {
class PcMirrorGuidePage;
}

// Two guides to choose from. Grows with its parent's parent.
class PcMirrorGuidePage final : public QWidget
{
    Q_OBJECT

public:
    explicit PcMirrorGuidePage(QWidget *parent);
    ~PcMirrorGuidePage() override;

    void setMirrorCode(const QString &url, const QString &code);
    void setHotspotEnabled(bool on);
    void setRatio(float ratio);

signals:
    void mirrorTypeChanged(int type); // chosen by the user. 0: the client's own app, 1: Apple devices

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    void choose(int type);

    const std::unique_ptr<Ui::PcMirrorGuidePage> ui;
    PcMirrorSubPage *m_subPage;
    AppleGuidePage *m_appleGuidePage;
};
