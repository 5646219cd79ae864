#pragma once

#include <QImage>
#include <QTimer>
#include <QWidget>

#include <memory>

class ControlCenterBackground;
class LoadingSpinnerWidget;
class NetErrorWidget;
class QLabel;

namespace Ui {
class MirrorCodePage;
}

// The code with which devices cast to this computer, as text and to be scanned. As a popup it also shows
// under which name, and in which network, they find it.
class MirrorCodePage final : public QWidget
{
    Q_OBJECT

public:
    MirrorCodePage(QWidget *parent, bool isPopup);
    ~MirrorCodePage() override;

    // The address has a query already. Only a code of eight characters counts.
    void setMirrorCode(QString url, QString code);
    void setRatio(float ratio); // call it also once the popup is shown

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    void initSpinner();
    void showNetError();
    void hideNetError();
    void showHotspot(const QString &name, const QString &password);
    void placeBadge();

    const std::unique_ptr<Ui::MirrorCodePage> ui;
    const bool m_isPopup;
    float m_ratio = 1;
    QImage m_qrImage;
    LoadingSpinnerWidget *m_spinner;
    NetErrorWidget *m_netErrorWidget = nullptr;
    QTimer m_timer; // until the network counts as out of order
    QLabel *m_recommendLabel = nullptr;
    ControlCenterBackground *m_background = nullptr;
};
