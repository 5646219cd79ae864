/*
 * Fetches a QR code for one request and shows it in a popup bubble. The constructor builds the
 * labels and starts a chain: requestQRCode asks the service for a page, shorten tries to get a
 * shorter path for it, and showCode draws the code. The id of the request is made at the start of
 * the chain but announced only at its end, so a listener hears of it when there is something to
 * scan.
 */
#include "WebShare/webshareqrcodewidget.h"

#include "common/cutout.h"
#include "common/pagecode.h"
#include "common/qrimage.h"
#include "common/textid.h"
#include "common/timedspinner.h"
#include "video/paintstretched.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/webproxyerror.h>
#include <KvoCoreEngine/kvohttpresponseparser.h>

#include <QLabel>
#include <QVBoxLayout>

namespace {

constexpr int BubbleWidth = 140;
constexpr int LongestLoading = 10000; // ms

} // namespace

// Any placement other than BelowButton gets the second look. The vertical margins add up to 18 in
// both, 15 + 3 or 7 + 11, so 151 of the 169 pixels remain for the code (120) and the tip (30).
WebShareQRCodeWidget::WebShareQRCodeWidget(QWidget *parent, int placement)
    : WebShareQRCodeWidget(parent,
        placement == BelowButton ? Look{"WebShareQRCodeWidget", 169, {10, 15, 10, 3}, "bubble"}
                                 : Look{"WebShareQRCodeWidget_Down", 169, {10, 7, 10, 11}, "bubble_down"})
{ }

WebShareQRCodeWidget::WebShareQRCodeWidget(QWidget *parent, const Look &look)
    : QWidget(parent, Qt::FramelessWindowHint | Qt::Popup | Qt::NoDropShadowWindowHint)
    , m_picture(
          QStringLiteral(":/WebShareWidget/images/WebShareWidget/%1.png").arg(QLatin1String(look.picture)))
    , m_qrcodeLabel(new QLabel(this))
    , m_spinner(new TimedSpinner(this, LongestLoading))
{
    setAttribute(Qt::WA_TranslucentBackground);
    // A popup closes with a press outside it, and closing then deletes the object: create it with
    // new, and don't keep a plain pointer to it.
    setAttribute(Qt::WA_DeleteOnClose);
    setObjectName(QLatin1String(look.name));
    setFixedSize(BubbleWidth, look.height);

    m_qrcodeLabel->setObjectName(QStringLiteral("qrcodeLabel"));
    m_qrcodeLabel->setFixedSize(120, 120);
    m_qrcodeLabel->setAlignment(Qt::AlignCenter);
    m_qrcodeLabel->setWordWrap(true);
    auto *tipLabel = new QLabel(trId("ID_ScanCodeEnterUrl"), this);
    tipLabel->setFixedSize(120, 30);
    tipLabel->setAlignment(Qt::AlignCenter);
    tipLabel->setWordWrap(true);
    for (QLabel *label : {m_qrcodeLabel, tipLabel})
        label->setStyleSheet(QStringLiteral("color: #E2E2E2; font-size: 12px;"));

    auto *layout = new QVBoxLayout(this);
    layout->setSpacing(0);
    layout->setContentsMargins(look.margins);
    layout->addWidget(m_qrcodeLabel);
    layout->addWidget(tipLabel);
    cutOut(this);
    requestQRCode();
}

void WebShareQRCodeWidget::requestQRCode()
{
    m_requestUUid = KvoBaseUtils::createUuid();
    const auto onPage = [this](const QJsonObject &page, int networkError, int errorNo, const QString &) {
        m_spinner->stop();
        // Success is errorNo 1, not 0, together with networkError 0. In all other cases the error
        // text takes the place of the code, and no id is announced.
        if (networkError != 0 || errorNo != 1)
            m_qrcodeLabel->setText(WebProxyError::convertGetPicQcodeError(networkError, errorNo));
        else if (page.value(QLatin1String("tag")).toInt() == KvoHttpManager::RequestQRCodeTag)
            shorten(page.value(QLatin1String("pageUrl")).toString());
    };
    KvoHttpManager::requestGetQRCode(
        KvoHttpManager::RequestQRCodeTag,
        KvoBaseUtils::jsonObjectToString({{QStringLiteral("requestUUid"), m_requestUUid}}), QString(),
        [onPage](const QSharedPointer<ResponsePod> &response) {
            KvoHttpResponseParser::commonParseDataObjectAndErrors(response, onPage, false);
        },
        QSharedPointer<CommonPostParamPod>::create(0, this));
    m_spinner->start(trId("ID_Loading"));
}

void WebShareQRCodeWidget::shorten(const QString &pageUrl)
{
    // When no short path comes back, the code is made from the long address instead.
    PageCode::requestShortPath(
        pageUrl, this, [this, pageUrl](const QString &path) { showCode(path.isEmpty() ? pageUrl : path); });
}

void WebShareQRCodeWidget::showCode(const QString &path)
{
    const QString address = PageCode::addressOf(path);
    // Scaling without smoothing keeps the edges of the squares sharp for the phone's camera.
    m_qrcodeLabel->setPixmap(
        QPixmap::fromImage(qrImage(address))
            .scaled(m_qrcodeLabel->size(), Qt::IgnoreAspectRatio, Qt::FastTransformation));
    m_qrcodeLabel->setToolTip(address);
    emit requestUUidChange(m_requestUUid);
}

void WebShareQRCodeWidget::paintEvent(QPaintEvent *)
{
    paintStretched(this, m_picture);
}
