/*
 * Shows the casting code as text and as a QR image, with a spinner on the QR label until the code
 * arrives. The constructor starts a timer; when it runs out first, the network error takes the
 * spinner's place. setMirrorCode stops both and hides the error again, so a late code still gets
 * shown. The page keeps its last ratio and QR image, so setRatio and setMirrorCode may come in
 * either order and be repeated.
 */
#include "mirrorcodepage.h"

#include "castingnames.h"
#include "common/qrimage.h"
#include "common/textid.h"
#include "guideparts.h"
#include "hotspotoffer.h"
#include "neterrorwidget.h"
#include "networkline.h"
#include "ui_mirrorcodepage.h"

#include <KvoBasicWidgets/controlcenterbackground.h>
#include <KvoBasicWidgets/loadingspinnerwidget.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/castcode.h>

#include <QDebug>
#include <QSysInfo>

namespace {

// How long the constructor's timer waits for setMirrorCode before showNetError runs, in
// milliseconds.
constexpr int PatienceMs = 10000;
constexpr float CodeSide = 120;

// The result is rich text, so the value is escaped: a hotspot called "a<b" goes in as "a&lt;b" and
// can't open a tag. Both places are filled by one arg() call, so a "%2" inside the caption isn't
// taken for a placeholder.
QString captioned(const char *id, const QString &value)
{
    return QStringLiteral("<font color=\"#808080\">%1: </font><font color=\"#d8d8d8\">%2</font>")
        .arg(trId(id), value.toHtmlEscaped());
}

// The line is as high as the font, so 24 gives 24px for both. A very small ratio still gives 1px,
// not a font size of zero.
QString lineSheet(int pixels)
{
    return QStringLiteral("padding:0px;color:#E2E2E2;font-size:%1px;line-height:%1px;").arg(qMax(1, pixels));
}

} // namespace

MirrorCodePage::MirrorCodePage(QWidget *parent, bool isPopup)
    : QWidget(parent)
    , ui(std::make_unique<Ui::MirrorCodePage>())
    , m_isPopup(isPopup)
    , m_timer(this)
{
    ui->setupUi(this);
    ui->deviceNameTitle->setText(trId("ID_Local_Name"));
    ui->deviceName->setTextFormat(Qt::PlainText);
    ui->mirrorCodeTitle->setText(trId("ID_Mirror_Code"));
    ui->mirrorCodeLabel->setTextFormat(Qt::PlainText);
    ui->mirrorCodeLabel->setText(QStringLiteral("..."));
    ui->QRCodeTitle->setText(trId("ID_Mirror_QRCode"));
    ui->QRCodeLabel->setAlignment(Qt::AlignCenter);
    ui->netIconLabel->setFixedSize(14, 14);
    showNetwork(ui->netIconLabel, ui->netInfoLabel, trId("ID_Mirror_Guide12"));
    showHotspot(QStringLiteral("..."), QStringLiteral("..."));
    ui->ipLabel->hide();

    // The popup shows either widget_5 or widget_8, depending on whether a hotspot is offered. The
    // embedded page hides widget_4 and widget, and has the badge instead. A null m_recommendLabel
    // therefore means popup in the methods below.
    if (m_isPopup) {
        makePopup(this);
        ui->widget_5->setVisible(!isHotspotOffered());
        ui->widget_8->setVisible(isHotspotOffered());
    } else {
        ui->widget_4->hide();
        ui->widget->hide();
        m_recommendLabel = new QLabel(trId("ID_Recommend"), this);
        m_recommendLabel->setAlignment(Qt::AlignCenter);
    }

    initSpinner();
    m_timer.setSingleShot(true);
    connect(&m_timer, &QTimer::timeout, this, &MirrorCodePage::showNetError);
    m_timer.start(PatienceMs);
}

// Defined here because the unique_ptr needs the complete Ui type to delete it, and the header only
// declares that type.
MirrorCodePage::~MirrorCodePage() = default;

void MirrorCodePage::initSpinner()
{
    m_spinner = new LoadingSpinnerWidget(ui->QRCodeLabel, true, true);
    m_spinner->setColor(QColor(0x80, 0x80, 0x80)); // its ground is white
    m_spinner->start();
}

// The error widget is made at the first timeout and then kept, so later calls only fit and show
// it. Its size has to be set before its ratio, because its setRatio takes the icon's width from
// the widget. It needs show() because a child added to a visible parent starts hidden.
void MirrorCodePage::showNetError()
{
    m_spinner->stop();
    if (!m_netErrorWidget)
        m_netErrorWidget = new NetErrorWidget(m_ratio, ui->QRCodeLabel);
    m_netErrorWidget->setFixedSize(ui->QRCodeLabel->size());
    m_netErrorWidget->setRatio(m_ratio);
    m_netErrorWidget->move(0, 0);
    m_netErrorWidget->show();
}

void MirrorCodePage::hideNetError()
{
    if (m_netErrorWidget)
        m_netErrorWidget->hide();
}

void MirrorCodePage::showHotspot(const QString &name, const QString &password)
{
    ui->hotPotNameLabel->setText(captioned("ID_Local_HotPot", name));
    ui->hotPotPasswordLabel->setText(captioned("ID_UserInfo_PWD", password));
}

void MirrorCodePage::setMirrorCode(QString url, QString code)
{
    m_timer.stop();
    m_spinner->stop();
    hideNetError();

    // With a length of eight, "12345678" is shown as "1234 5678". A code of another length leaves
    // the text and the hotspot labels as they were, but the QR image below is made in either case.
    if (code.size() == CastCode::Length) {
        constexpr int Half = CastCode::Length / 2;
        ui->mirrorCodeLabel->setText(code.left(Half) + QLatin1Char(' ') + code.mid(Half));
        showHotspot(hotspotName(), hotspotPassword());
    }
    // Kept as a member so that setRatio can draw it again at another size without the address and
    // the code.
    m_qrImage = qrImage(mirrorCodeUrl(url, code));
    showQrImage(ui->QRCodeLabel, m_qrImage, CodeSide, m_ratio);
}

void MirrorCodePage::setRatio(float ratio)
{
    m_ratio = ratio;
    if (m_isPopup) {
        // The background gets its ratio when it is constructed, so a new ratio needs a new one. At
        // the first call there is nothing to delete.
        delete m_background;
        m_background = new ControlCenterBackground(this, ratio, nullptr, true, true, QMargins(), true);
    }

    const QString caption = QStringLiteral("#808080");
    ui->deviceName->setStyleSheet(lineSheet(scaled(24, ratio)));
    ui->deviceName->setFixedHeight(scaled(34, ratio));
    ui->deviceNameTitle->setStyleSheet(fontSheet(caption, scaled(12, ratio)));
    int nameWidth = scaled(220, ratio);
    // With nameWidth 220, a screen ratio of 1.5, a card 300 wide and a margin of 32, this is the
    // smaller of 330 and 268, so 268.
    if (m_isPopup) // but never wider than the card
        nameWidth = qMin(int(nameWidth * KvoUtils::screenDeviceRatio(this)), width() - scaled(32, ratio));
    // Applies the style sheet set above at once; otherwise the name would be measured and cut with
    // the metrics of the old font.
    ui->deviceName->ensurePolished();
    ui->deviceName->setText(
        ui->deviceName->fontMetrics().elidedText(QSysInfo::machineHostName(), Qt::ElideRight, nameWidth));

    showQrImage(ui->QRCodeLabel, m_qrImage, CodeSide, ratio);
    ui->QRCodeTitle->setStyleSheet(fontSheet(caption, scaled(14, ratio)));
    if (m_netErrorWidget) {
        m_netErrorWidget->setFixedSize(ui->QRCodeLabel->size());
        m_netErrorWidget->setRatio(ratio);
    }
    if (m_recommendLabel) {
        m_recommendLabel->setStyleSheet(
            QStringLiteral("padding-left:6px;padding-right:6px;border-radius: 6px;background: #1EBA55;"
                           "color: #1c1c1c;font-size: %1px;font-weight: 600;")
                .arg(qMax(1, scaled(14, ratio))));
        m_recommendLabel->setFixedHeight(scaled(22, ratio));
        // The new font size changes the width of the badge, so its place at the right edge has to
        // be worked out again.
        placeBadge();
    }

    ui->mirrorCodeLabel->setStyleSheet(lineSheet(scaled(24, ratio)));
    ui->mirrorCodeLabel->setFixedHeight(scaled(34, ratio));
    ui->mirrorCodeTitle->setStyleSheet(fontSheet(caption, scaled(14, ratio)));
    ui->netIconLabel->setFixedSize(scaled(14, ratio), scaled(14, ratio));
    for (QLabel *label : {ui->netInfoLabel, ui->ipLabel, ui->hotPotNameLabel, ui->hotPotPasswordLabel})
        label->setStyleSheet(fontSheet(QStringLiteral("#D8D8D8"), scaled(14, ratio)));

    ui->widget_3->layout()->setSpacing(scaled(m_isPopup ? 16 : 40, ratio));
    if (!m_isPopup)
        ui->widget_2->layout()->setSpacing(scaled(16, ratio));
}

// Puts the badge in the top right corner; no layout holds it, so resizeEvent has to call this too.
// The size is adjusted first because the position depends on it: 90 wide on a page of 400, it
// starts at 310. m_recommendLabel must exist, which both callers check.
void MirrorCodePage::placeBadge()
{
    m_recommendLabel->adjustSize();
    m_recommendLabel->move(width() - m_recommendLabel->width(), 0);
}

void MirrorCodePage::resizeEvent(QResizeEvent *event)
{
    qInfo() << "resizeEvent" << width() << height();
    if (m_recommendLabel)
        placeBadge();
    QWidget::resizeEvent(event);
}
