/*
 * Shows one picture in a window that the class shares. The picture takes the same path whoever
 * opened it: download, decoding, then show(). setImageUrl starts that path for the member who
 * opens the picture, readTail for those who receive it, and m_isMineHandle keeps the two apart
 * until the end, where the first starts sharing and the others take over the received view. m_tail
 * holds source and view together: writeTail refreshes it from the viewer before sending, readTail
 * overwrites it.
 */
#include "imagesharewidget.h"

#include "common/cloudresourcereload.h"
#include "common/statusbytes.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvotrack.h>
#include <KvoBase/webproxyerror.h>
#include <KvoCommon/imageviewer.h>
#include <KvoCommon/pictureloader.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/filedownloader.h>
#include <KvoWidgets/kvogestureguidewidget.h>
#include <KvoWidgets/simplemessagepopup.h>
#include <LinkEngine/model.h>

#include <QNetworkReply>

namespace {

constexpr int SmallestWidth = 456; // reference units
constexpr int NoticeMs = 2000;

const bool registered = WindowFactory::add(SharingWidget::ImageShare, {"jpg"},
    [](const WindowFactory::Received &window) { return new ImageShareWidget(window.parent()); });

// A source such as pics/a.png has no scheme and is joined to the web host. One with http or https
// but without a host counts as relative too.
QString addressOf(const QString &source)
{
    const QUrl url(source);
    const bool isWhole = url.scheme() == QLatin1String("http") || url.scheme() == QLatin1String("https");
    return isWhole && !url.host().isEmpty()
        ? source
        : KvoBaseUtils::urlSplicing({KvoEngine::CoreEngine::instance()->webHost(), source});
}

} // namespace

ImageShareWidget::ImageShareWidget(QWidget *parent)
    : ImageWindow(ImageShare, ImageToolBar::Viewing, parent)
    , m_downloader(new FileDownloader(this))
    , m_loader(new PictureLoader(this))
{
    m_tail.content.setObject({});
    connect(m_downloader, &FileDownloader::finished, this, &ImageShareWidget::downloadFileSlot);
    connect(m_downloader, &FileDownloader::error, this, &ImageShareWidget::downloadFileError);
    connect(imageViewer(), &ImageViewer::doubleClicked, this, &ImageShareWidget::adaptBtnSlot);
    connect(this, &SharingWidget::ResolutionChanged, this, [this](bool isGesture) {
        trackPictureOperation(isGesture ? QStringLiteral("双指缩放") : QStringLiteral("边框缩放"));
    });
    showGestureGuide(KvoGestureGuideWidget::Image);
}

ImageShareWidget::~ImageShareWidget() = default;

void ImageShareWidget::initWidget(const QString &fileId, const QString &fileName, const QRect &area)
{
    openWindow(fileId, fileName, area, SmallestWidth);
}

void ImageShareWidget::setImageUrl(const QString &source)
{
    imageViewer()->clearKvoPainter();
    // Has to be asked before the content is set below, since it isn't empty after that. A later
    // picture in the same window leaves the flag as it is.
    if (m_tail.content.object().isEmpty())
        m_canSendStatus = false; // the others get the window with its picture
    m_tail.content.setObject(
        {{QStringLiteral("whiteBoardMole"), boardName()}, {QStringLiteral("src"), source}});
    m_isMineHandle = true;
    m_isFailureTold = false;
    downloadFile();
}

QString ImageShareWidget::boardName() const
{
    return QStringLiteral("WhiteBoard-Image-") + fileId();
}

// --- The picture

void ImageShareWidget::downloadFile()
{
    // Until the new picture shows, writeTail must not take the view from the viewer, which doesn't
    // have it yet.
    m_isShown = false;
    // An earlier picture that is still being decoded must not turn up over the new one.
    m_loader->cancel();
    m_address = addressOf(m_tail.content[QStringLiteral("src")].toString());
    m_downloader->setTargetUrl(QUrl(m_address));
    m_downloader->startDownload();
    startLoading(trId("ID_Loading"));
}

void ImageShareWidget::downloadFileSlot()
{
    // Bytes may arrive well and still be no picture; that ends in the same failure path as a
    // broken download.
    m_loader->loadData(m_downloader->downloadedData(), [this](const ScaledPicture &picture) {
        if (picture.isNull())
            downloadFileError(QNetworkReply::UnknownContentError, QStringLiteral("no picture"));
        else
            show(picture);
    });
    m_downloader->clearDownloadedData();
}

void ImageShareWidget::show(const ScaledPicture &picture)
{
    stopLoading();
    // Who opens the picture starts with it upright; the others begin with the turn they received.
    showPicture(picture, boardName(), m_isMineHandle ? 0 : m_tail.rotation);
    // Set before startSharing, so that a tail written from then on takes its view from the viewer.
    m_isShown = true;
    if (m_isMineHandle)
        startSharing();
    else
        m_tail.applyPlace(*imageViewer());
}

void ImageShareWidget::downloadFileError(int code, const QString &text)
{
    qInfo() << "ImageShareWidget:" << text;
    stopLoading();
    CloudResourceFailure failure;
    failure.status = code;
    failure.text = text;
    failure.loadUrl = failure.resourceUrl = m_address;
    failure.userFileId = getFileKey().userFileId;
    failure.fileType = QStringLiteral("png");
    failure.namesLesson = false;
    reportCloudResourceReload(failure);
    // A cancelled download is reported above, but the user isn't told of a failure.
    if (code == QNetworkReply::OperationCanceledError)
        return;
    const QString reason = WebProxyError::networkErrorToString(code, trId("ID_DownloadImageError"));
    showFailure(reason); // and loads it again
    // The box comes once for each setImageUrl: the first failure finds false and leaves true, so
    // failed retries stay quiet. Receivers never get it.
    if (m_isMineHandle && !std::exchange(m_isFailureTold, true))
        ThemeMessageBox<0>::information(this, trId("ID_Information"), reason);
}

// --- Keeping in step

void ImageShareWidget::writeTail(StatusWriter &status)
{
    // Otherwise the view last received or taken goes out again.
    if (m_isShown)
        m_tail.takeView(*imageViewer());
    m_tail.write(status);
}

bool ImageShareWidget::readTail(StatusReader &status, const Received &received)
{
    // Kept before read() overwrites it, to tell a new picture from a mere change of view.
    const QJsonDocument before = m_tail.content;
    if (!m_tail.read(status, ImageViewTail::OnePicture))
        return false;
    if (received.isFirst)
        initWidget(fileId(), filename(), area());

    m_canSendStatus = true; // the others have the window
    // With the same source only the view is applied, without another download. After a failure,
    // though, any status that arrives gives the picture a new try.
    if (m_tail.content != before || hasFailed()) {
        // From here it counts as another member's, so show() won't share it again.
        m_isMineHandle = false;
        downloadFile();
    } else {
        applyView(m_tail);
    }
    return true;
}

void ImageShareWidget::showAsClass()
{
    // Before that there is nothing to adjust; show() places the picture when it comes.
    if (m_isShown)
        applyView(m_tail);
}

KvoPainterBase::KvoPainter *ImageShareWidget::getWhiteBoard() const
{
    return imageViewer()->getPainter();
}

void ImageShareWidget::noticeCloseImageFirst(bool isFromBuffer)
{
    SimpleMessagePopup::popupSimpleMessage(trId("ID_InRoom_LMS_CloseImgFirst"), NoticeMs, this);
    if (getAuthority() && !isFromBuffer)
        comeForward();
}

// --- The view

void ImageShareWidget::rotateBtnSlot()
{
    if (!getAuthority() || !imageViewer()->hasPicture())
        return;
    // Noted before the question below, so a turn that is given up there is tracked as well.
    onOperation(Turn);
    if (!mayClearToTurn())
        return;
    // Turned first, because writeTail reads the view from the viewer.
    turnPicture();
    syncShareInfo();
}

void ImageShareWidget::onOperation(Operation operation)
{
    static const QMap<Operation, QString> names{{Fit, QStringLiteral("按窗口尺寸显示")},
        {OriginalSize, QStringLiteral("按原图尺寸显示")}, {Turn, QStringLiteral("旋转")},
        {ZoomIn, QStringLiteral("放大")}, {ZoomOut, QStringLiteral("缩小")},
        {DragSlider, QStringLiteral("拖拽滑杆")}, {SwitchSides, QStringLiteral("换边")},
        {Move, QStringLiteral("单指移动显示区域")}, {MoveByFingers, QStringLiteral("双指移动显示区域")}};
    // An operation that isn't in the map is tracked with an empty name.
    trackPictureOperation(names.value(operation));
    if (operation == Fit || operation == OriginalSize)
        tipAtFitButtons(operation == Fit ? "ID_Image_ShowEindowSize" : "ID_Image_ShowOriginalSize");
}

void ImageShareWidget::trackPictureOperation(const QString &operation)
{
    QMap<QString, QVariant> event;
    trackOperationNormalInfo(event);
    event.insert(QStringLiteral("operation_type"), operation);
    KvoTrack::instance()->track(QStringLiteral("PictureOperation"), event);
}
