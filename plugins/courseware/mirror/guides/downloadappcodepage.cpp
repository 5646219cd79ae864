/*
 * Shows a QR code under a title on a white card that pops up. The address and the ratio arrive
 * separately and in any order; each setter stores its value and draws the code again from both.
 */
#include "downloadappcodepage.h"

#include "castingnames.h"
#include "common/qrimage.h"
#include "common/textid.h"
#include "guideparts.h"
#include "ui_downloadappcodepage.h"

#include <KvoBase/kvobaseutils.h>

#include <QPainter>

// The address is a default that holds until setDownloadCode brings one. No code is drawn yet: the
// first call of either setter does that.
DownloadAppCodePage::DownloadAppCodePage(QWidget *parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::DownloadAppCodePage>())
    , m_url(KvoBaseUtils::getDomainUrl(true, true) + QStringLiteral("/client/zembrascreen/index.html"))
{
    ui->setupUi(this);
    ui->QRCodeTitle->setText(trId("ID_Mirror_Guide21"));
    ui->QRCodeTitle->setAlignment(Qt::AlignCenter);
    ui->QRCodeLabel->setAlignment(Qt::AlignCenter);
    makePopup(this);
}

DownloadAppCodePage::~DownloadAppCodePage() = default;

void DownloadAppCodePage::setDownloadCode(QString link, QString code)
{
    m_url = mirrorCodeUrl(link, code);
    showCode();
}

void DownloadAppCodePage::setRatio(float ratio)
{
    m_ratio = ratio;
    // The pixmap is made for one size, so a new ratio needs a new one.
    showCode();
    ui->QRCodeTitle->setStyleSheet(fontSheet(QStringLiteral("#353535"), scaled(12, ratio)));
}

void DownloadAppCodePage::showCode()
{
    showQrImage(ui->QRCodeLabel, qrImage(m_url), 120, m_ratio);
}

void DownloadAppCodePage::paintEvent(QPaintEvent *)
{
    // makePopup leaves the window's own background transparent, so the card is painted here and
    // its corners stay clear.
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::white);
    painter.setBrush(Qt::white);
    painter.drawRoundedRect(rect(), 8, 8);
}
