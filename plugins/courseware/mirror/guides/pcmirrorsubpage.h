#pragma once

#include <QWidget>

#include <memory>

class DownloadAppCodePage;
class MirrorCodePage;

namespace Ui {
class PcMirrorSubPage;
}

// How to cast to this computer, from computers, phones, Apple devices and video apps.
class PcMirrorSubPage final : public QWidget
{
    Q_OBJECT

public:
    explicit PcMirrorSubPage(QWidget *parent);
    ~PcMirrorSubPage() override;

    void setMirrorCode(QString url, QString code);
    void setHotspotEnabled(bool on);
    void setRatio(float ratio); // whoever shows the page calls it after each change of size

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    const std::unique_ptr<Ui::PcMirrorSubPage> ui;
    MirrorCodePage *m_mirrorCodePage;
    const std::unique_ptr<DownloadAppCodePage> m_downloadAppCodePage; // a window of its own
    const QString m_hostName;
};
