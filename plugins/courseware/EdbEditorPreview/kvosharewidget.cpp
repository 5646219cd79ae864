/*
 * Turns a picture into a QR code that phones can scan, and also copies it to the clipboard. A
 * share runs in steps: setPixMap() uploads the picture, shorten() asks for a short path to the
 * page that displays it, and showCode() draws the code, while either step may end in
 * showFailure(). The stacked widget follows along, with page_1 for waiting, page for the code and
 * page_2 for the error and its refresh button. Since the answers arrive later, each share has a
 * number, and an answer counts only while its number is still the latest.
 */
#include "kvosharewidget.h"

#include "common/pagecode.h"
#include "common/qrimage.h"
#include "common/textid.h"
#include "ui_kvosharewidget.h"

#include <async/qtfuture.h>
#include <KvoBasicWidgets/movable.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoWidgets/balloontipinroom.h>
#include <KvoWidgets/kvoshadowwindow.h>
#include <WebRelayEngine/fileuploadmanager.h>

#include <QClipboard>
#include <qdrawutil.h>
#include <QGuiApplication>
#include <QMouseEvent>
#include <QPainter>
#include <QShortcut>
#include <QUrlQuery>

namespace {

// Shadow is the part of the window outside the visible panel, and RoundCorners is what the panel's
// corners need on top of it. paintEvent() adds the two, and resizeEvent() uses the shadow alone.
constexpr QMargins Shadow(13, 11, 13, 15);
constexpr QMargins RoundCorners(6, 6, 6, 6);
constexpr int CodeMargin = 16;

const QString CloseButton
    = QStringLiteral("QPushButton {background: transparent; border: none; padding: 3px;"
                     " image: url(:/images/TitleBar/widget_close.svg);}"
                     "QPushButton:hover {image: url(:/images/TitleBar/widget_close_hover.svg);}"
                     "QPushButton:disabled {image: url(:/images/TitleBar/widget_close_disabled.svg);}");

QString tileStyle(bool isHovered)
{
    // A new style sheet replaces the former one whole, so the size and the radius are repeated
    // here although only the background changes.
    return QStringLiteral("width: 181px; height: 60px; background: %1; border-radius: 4px;")
        .arg(isHovered ? QLatin1String("#4B4B4B") : QLatin1String("#393939"));
}

// The service's page with the picture, below its domain.
QString pageOf(const QString &pictureUrl)
{
    QUrlQuery query;
    query.addQueryItem(QStringLiteral("image"), pictureUrl);
    query.addQueryItem(
        QStringLiteral("timestamp"), QString::number(KvoEngine::CoreEngine::instance()->timestamp()));
    query.addQueryItem(QStringLiteral("t"), QStringLiteral("0"));
    query.addQueryItem(QStringLiteral("f"), QStringLiteral("1"));
    query.addQueryItem(QStringLiteral("c"), QString());
    query.addQueryItem(QStringLiteral("s"), QString());
    const QUrl page(QStringLiteral("client/pages/boardprint/?") + query.toString());
    // The fully encoded form holds nothing but ASCII, so Latin-1 loses no characters.
    return QString::fromLatin1(page.toEncoded(QUrl::FullyEncoded));
}

} // namespace

KvoShareWidget::KvoShareWidget(QWidget *parent)
    : QWidget(parent)
    , m_form(std::make_unique<Ui::KvoShareWidget>())
    , m_isBlended(ShadowWindowContainer::areWindowsBlended())
{
    m_form->setupUi(this);
    // Needed for the half-transparent shadow around the panel: without it the window would get an
    // opaque background.
    setAttribute(Qt::WA_TranslucentBackground);
    // close() deletes the widget, so an owner must not use its pointer after that.
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowFlags(windowFlags() | Qt::FramelessWindowHint | Qt::Dialog);

    m_form->pushButton->setStyleSheet(CloseButton);
    m_form->label->setText(trId("ID_Share"));
    m_form->label_8->setText(trId("ID_QRC_ScanTakeAway2"));
    m_form->shareToZembra->setText(trId("ID_ShareToZembra"));
    m_form->copyImage->setText(trId("ID_CopyImage"));
    m_form->page->setIsShowBackgroundImage(false);
    m_form->page_1->setIsShowBackgroundImage(false);
    m_form->page_2->setIsShowBackgroundImage(false);
    m_form->stackedWidget->setCurrentWidget(m_form->page_1);

    // The button and Escape only emit the signal. The window stays until its owner reacts.
    connect(m_form->pushButton, &QPushButton::clicked, this, &KvoShareWidget::signalClosed);
    connect(new QShortcut(Qt::Key_Escape, this), &QShortcut::activated, this, &KvoShareWidget::signalClosed);
    connect(
        m_form->page, &KvoQRcodeSucessWidget::enlargeQRCodeClicked, this, &KvoShareWidget::onEnlargeQRCode);
    connect(m_form->page_2, &KvoQRcodeGeneratError::refreshBtnClicked, this,
        &KvoShareWidget::onRefreshBtnClicled);
    connect(m_form->shareToZembra, &QPushButton::clicked, this, &KvoShareWidget::signalShareToZembra);
    connect(m_form->copyImage, &QPushButton::clicked, this, &KvoShareWidget::onCopyImage);

    new Movable(this, Movable::MoveByContent);
    for (QWidget *tile : {m_form->widget_2, m_form->widget_3})
        tile->installEventFilter(this);
}

KvoShareWidget::~KvoShareWidget() = default;

// --- Code

void KvoShareWidget::setPixMap(const QPixmap &picture)
{
    // Kept for the refresh button, which shares it again, and for onCopyImage().
    m_picture = picture;
    m_form->stackedWidget->setCurrentWidget(m_form->page_1);
    m_form->page_1->start();

    // Both callbacks carry this number. If share 1 is still uploading when a refresh starts share
    // 2, the answer to 1 finds m_lastShare at 2 and is dropped, so it can't replace the newer code
    // or show an error over it.
    const int share = ++m_lastShare;
    KvoFuture::observe(FileUploadManager::instance()->uploadBlackboardPicture(picture))
        .subscribe(
            this,
            [this, share](const QString &url) {
                if (share == m_lastShare)
                    shorten(url);
            },
            [this, share] {
                if (share == m_lastShare)
                    showFailure();
            });
}

void KvoShareWidget::shorten(const QString &pictureUrl)
{
    const QString page = pageOf(pictureUrl);
    qInfo() << "urlResult:" << page;
    // The caller has just checked its number, so m_lastShare is still that of the upload which led
    // here. It is captured again because another share may start before the short path arrives.
    PageCode::requestShortPath(page, this, [this, share = m_lastShare](const QString &path) {
        if (share != m_lastShare)
            return;
        // An empty path is how a failed request shows here.
        if (path.isEmpty())
            showFailure();
        else
            showCode(path);
    });
}

void KvoShareWidget::showCode(const QString &path)
{
    m_form->page->setQrCodeixmap(QPixmap::fromImage(qrImage(PageCode::addressOf(path))), CodeMargin);
    m_form->page_1->stop();
    m_form->stackedWidget->setCurrentWidget(m_form->page);
}

void KvoShareWidget::showFailure()
{
    m_form->page_1->stop();
    m_form->stackedWidget->setCurrentWidget(m_form->page_2);
}

void KvoShareWidget::onRefreshBtnClicled()
{
    // Goes through the whole upload again under a new number, which also makes answers still on
    // their way obsolete.
    setPixMap(m_picture);
}

// --- Tiles

void KvoShareWidget::onCopyImage()
{
    QString text;
    if (!m_picture.isNull()) {
        QClipboard *clipboard = QGuiApplication::clipboard();
        if (!clipboard)
            return;
        clipboard->setImage(m_picture.toImage());
        text = trId("ID_Share_ImageCopy");
    }
    auto *tip = new BalloonTipInRoom(this);
    tip->setText(text, Qt::PlainText);
    tip->setTopmost();
    tip->show();
}

// Their edges belong to them as much as the buttons that they hold.
bool KvoShareWidget::eventFilter(QObject *watched, QEvent *event)
{
    // The cast holds because the constructor installs this filter on widgets only, the two tiles.
    auto *tile = static_cast<QWidget *>(watched);
    if (event->type() == QEvent::MouseButtonPress)
        return true; // it is no grip to move the window by
    if (event->type() == QEvent::MouseButtonRelease) {
        // As with an ordinary button, letting go outside the tile cancels the press. click() does
        // nothing while the button is disabled.
        if (tile->rect().contains(static_cast<QMouseEvent *>(event)->pos()))
            (tile == m_form->widget_2 ? m_form->shareToZembra : m_form->copyImage)->click();
        return true;
    }
    if (event->type() == QEvent::Enter || event->type() == QEvent::Leave)
        tile->setStyleSheet(tileStyle(event->type() == QEvent::Enter));
    return QWidget::eventFilter(watched, event);
}

void KvoShareWidget::resizeEvent(QResizeEvent *)
{
    // Without blending, the shadow can't fade into what lies below, so the window is cut down to
    // the panel. One pixel of the frame stays on each side: the margins become 12, 10, 12 and 14,
    // and a window of 300 x 200 keeps 276 x 176.
    if (!m_isBlended)
        setMask(rect().marginsRemoved(Shadow - 1));
}

void KvoShareWidget::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const QPixmap frame(QStringLiteral(":/SharingWidget/images/SharingWidget/shadow_margin12-10-12-14.png"));
    // The borders are 19, 17, 19 and 21 pixels wide. Corners of that size are drawn unscaled, and
    // only the parts between them stretch, so the shadow and the rounding keep their shape at each
    // window size.
    qDrawBorderPixmap(&painter, rect(), Shadow + RoundCorners, frame);
}
