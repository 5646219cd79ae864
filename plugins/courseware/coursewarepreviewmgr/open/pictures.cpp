// Pictures, in the viewer that turns from one to the next.

#include "coursewarepreviewmgr/coursewarepreviewmgr.h"

#include "common/cloudresourcereload.h"
#include "common/filetypes.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "common/webserver.h"
#include "coursewaredownloader/coursewaredownloader.h"
#include "coursewaredownloader/downloadbutton.h"
#include "coursewarefiledetail/coursewarefiledetail.h"
#include "coursewarefiledetail/fileviewtrack.h"
#include "coursewarepreviewmgr/picturedownload.h"
#include "coursewarepreviewwidget/previewbuttons.h"

#include <KvoBase/returnmemory.h>
#include <KvoCommon/imagepreview.h>
#include <KvoCommon/scaledpicture.h>
#include <KvoUtils/kvoutils.h>

#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>
#include <QNetworkReply>

namespace {

// On the client's own server, whatever host the gallery names.
QString pathOf(const QString &galleryUrl)
{
    // An address with a host is cut down to its path, so host and query are dropped. FullyEncoded
    // keeps escapes: /res/a%20b.png stays as it is instead of getting a blank. An address without
    // a host is returned unchanged.
    const QUrl url(galleryUrl);
    return url.host().isEmpty() ? galleryUrl : url.path(QUrl::FullyEncoded);
}

} // namespace

// Turns a gallery in JSON into a picture list and opens the one at index. The pictures bring their
// addresses along, so they are fetched without asking for file details first.
void CoursewarePreviewMgr::imgsView(QString json, bool isVisiblePrint, QWidget *)
{
    const QJsonDocument gallery = QJsonDocument::fromJson(json.toUtf8());
    // Only unreadable text stops here; JSON without a list gives no pictures and fails the index
    // check below.
    if (gallery.isNull()) {
        qInfo() << "parse json error!";
        return;
    }

    QVector<PreviewFileItem> pictures;
    for (const QJsonValue &entry : gallery[QStringLiteral("list")].toArray()) {
        // Every entry starts from a default FileKey and gets nothing that would tell it from its
        // neighbours, so gallery pictures can't be told apart by key.
        PreviewFileItem picture{FileKey(), PreviewRequest(trId("ID_buttonaddimage_Image"))};
        picture.request.fileUrl = entry[QStringLiteral("url")].toString();
        picture.key.allowOperate = isVisiblePrint;
        pictures.append(picture);
    }
    const int index = gallery[QStringLiteral("index")].toInt();
    // Of three pictures, index 3 or -1 opens nothing, nor does an entry without an address. A
    // missing index counts as 0.
    if (index >= 0 && index < pictures.size() && !pictures.at(index).request.fileUrl.isEmpty())
        openPictures({pictures, index});
}

// --- From one picture to the next

void CoursewarePreviewMgr::openPictures(const PictureList &pictures)
{
    // The common entry for a new list and for turning within one: it either keeps a request that
    // is already running or withdraws the old one and starts again.
    const FileKey &wanted = pictures.current().key;
    if (pictures.current().isInCloud() && m_pictures.isCurrent(wanted)
        && m_previewRequests.isOnItsWay(wanted)) { // an impatient click: starting again takes longer
        // The list is replaced even so, since the same picture may now have other neighbours.
        m_pictures = pictures;
        awaitPicture();
        return;
    }
    // Must come before the new list is stored, because it finds the request to withdraw through
    // the current picture of m_pictures.
    leavePicture();
    m_pictures = pictures;
    requestPicture();
}

void CoursewarePreviewMgr::onChageImage(int page)
{
    // Turns a copy, so that m_pictures still names the old picture when openPictures leaves it,
    // and stays as it was if the turn is refused.
    PictureList pictures = m_pictures;
    if (pictures.turnTo(page))
        openPictures(pictures);
}

// Nobody waits for it any more.
void CoursewarePreviewMgr::leavePicture()
{
    m_pictureDownload->cancel();
    // Only a request still on its way is dropped; that of a picture already shown remains.
    if (!m_pictures.isEmpty() && m_previewRequests.isOnItsWay(m_pictures.current().key))
        m_previewRequests.take(m_pictures.current().key);
}

void CoursewarePreviewMgr::requestPicture()
{
    awaitPicture();
    const PreviewFileItem &picture = m_pictures.current();
    // An existing request is kept, not overwritten with the one from the list.
    if (!m_previewRequests.contains(picture.key))
        m_previewRequests.insert(picture.key, picture.request);
    // A cloud picture needs its details opened first; a gallery picture already has its address
    // and is fetched at once.
    if (picture.isInCloud())
        m_fileDetail->openFile(picture.key, 1);
    else
        fetchPicture(picture.key, pathOf(picture.request.fileUrl));
}

void CoursewarePreviewMgr::awaitPicture()
{
    // For the first picture there is no viewer yet; showPicture creates it once there is something
    // to show.
    if (!m_imagePreview)
        return;
    m_imagePreview->setPageValue(m_pictures.size(), m_pictures.index());
    m_imagePreview->startLoading();
    PreviewRequests::bringToFront(m_imagePreview);
}

void CoursewarePreviewMgr::openImageFile(FileKey fileKey, QString imageUrl)
{
    // An address for the current picture is fetched. One for another picture counts only if its
    // request is still waiting, and then replaces the whole list.
    if (!m_pictures.isCurrent(fileKey)) {
        if (!m_previewRequests.isOnItsWay(fileKey))
            return; // the user has turned on
        // This withdraws the former current picture only, so the request for fileKey can still be
        // read in the next line.
        leavePicture();
        m_pictures = PictureList({{fileKey, m_previewRequests.value(fileKey)}}, 0); // it comes alone
        awaitPicture();
    }
    fetchPicture(fileKey, imageUrl);
}

bool CoursewarePreviewMgr::skipPicture(const FileKey &fileKey, int networkError)
{
    // True means that the failure needs nothing more, false leaves it to the caller. A picture the
    // user has turned away from gives true; one still waited for, or a file that is no picture,
    // gives false.
    if (!m_pictures.isCurrent(fileKey)) // the user looks at another one by now, or waits for this one alone
        return !m_previewRequests.isOnItsWay(fileKey) && FileTypes::isPicture(fileKey.fileName);

    if (m_imagePreview && networkError != QNetworkReply::NoError) {
        // An empty picture makes showPicture keep the viewer open and show the warning.
        showPicture(fileKey, ScaledPicture()); // the others can't be asked for either
        return true;
    }
    // The request is withdrawn while the picture is still current; after removeCurrent it could no
    // longer be found. Each failure shortens the list by one, so trying the next picture comes to
    // an end.
    leavePicture();
    m_pictures.removeCurrent();
    if (m_imagePreview && !m_pictures.isEmpty()) {
        requestPicture();
        return true;
    }
    // Reached when no picture is left, or when there is no viewer: a first picture that fails is
    // not replaced by its neighbour.
    m_pictures = {};
    closeImagePreview(); // what it shows is of an earlier list
    return false;
}

void CoursewarePreviewMgr::fetchPicture(const FileKey &fileKey, const QString &path)
{
    // The key travels with the callback, so showPicture can check whether its request still exists
    // when the picture arrives.
    m_pictureDownload->start(
        onWebServer(path), [this, fileKey](const ScaledPicture &picture) { showPicture(fileKey, picture); });
}

void CoursewarePreviewMgr::reportGalleryFailure(int code, const QString &text, int retryCount)
{
    // Covers gallery pictures only; a failure of a cloud picture is not reported from here.
    if (m_pictures.current().isInCloud())
        return;
    CloudResourceFailure failure;
    failure.status = code;
    failure.text = text;
    failure.loadUrl = failure.resourceUrl = m_pictures.current().request.fileUrl;
    failure.fileType = QStringLiteral("png");
    failure.namesLesson = false;
    failure.retryCount = retryCount;
    reportCloudResourceReload(failure);
}

// --- The viewer

void CoursewarePreviewMgr::showPicture(const FileKey &fileKey, const ScaledPicture &picture)
{
    if (!m_parentWidget || !m_previewRequests.contains(fileKey)) { // its sender has withdrawn it
        closeImagePreview();
        return;
    }
    // A viewer is created only for a picture that has loaded. If the first one fails, its request
    // is dropped below and the warning appears without a viewer.
    if (!m_imagePreview && !picture.isNull())
        openImagePreview(fileKey);
    if (m_imagePreview) {
        const PreviewFileItem &item = m_pictures.current();
        const QString name = item.request.fileName;
        const PreviewButtons buttons(fileKey, QFileInfo(name).suffix(), fileKey.allowOperate);
        qInfo() << "imgList.size()=" << m_pictures.size() << "m_index=" << m_pictures.index();
        m_imagePreview->setPageValue(m_pictures.size(), m_pictures.index());
        m_imagePreview->setPrintBtnIsVisible(buttons.print);
        // Sharing and downloading need both the right and a file in the cloud, so gallery pictures
        // offer neither.
        m_imagePreview->load(picture, buttons.share && item.isInCloud(), name);
        // A downloader is made for one key, so each picture shown gets a new one.
        m_pictureButton->follow(new CoursewareDownloader(fileKey, m_imagePreview));
        m_pictureButton->setVisible(buttons.download && item.isInCloud());
        // One viewer serves many keys. Sharing looks up the key by this window, so the entry has
        // to follow each turn.
        m_previewRequests.setWindow(fileKey, m_imagePreview);
    } else {
        m_previewRequests.take(fileKey);
    }
    if (picture.isNull())
        ThemeMessageBox<1>::create(m_imagePreview, KvoUtils::getMessageBoxTitle(QMessageBox::Warning),
            trId("ID_TheFileEncounteredProblem"), QMessageBox::Ok, QMessageBox::Ok)
            ->open();
}

void CoursewarePreviewMgr::openImagePreview(const FileKey &fileKey)
{
    enum Operation { Opened, Closed };
    // Whether it is in the cloud is noted now, because the list is already emptied when Closed is
    // tracked. Both events carry the key of the picture the viewer opened with.
    const auto track = [fileKey, isInCloud = m_pictures.current().isInCloud()](Operation operation) {
        if (isInCloud)
            trackFileViewOperation(fileKey, QStringLiteral("kvo-image"), operation, false, 0, 0);
    };

    m_imagePreview = new ImagePreview;
    m_imagePreview->setAttribute(Qt::WA_DeleteOnClose);
    const auto [button, menuButton, progress] = m_imagePreview->download();
    m_pictureButton = new DownloadButton(
        {button, menuButton, progress}, [this] { return m_imagePreview->windowTitle(); }, m_imagePreview);
    connect(m_imagePreview, &ImagePreview::changeImage, this, &CoursewarePreviewMgr::onChageImage);
    connect(m_imagePreview, &ImagePreview::signalShareFile, this,
        [this] { onFileShared(m_previewRequests.keyOf(m_imagePreview)); });
    connect(m_imagePreview, &QObject::destroyed, this, [this, track] {
        // Also cancels a running download; otherwise a picture arriving after closing could open
        // the viewer again.
        leavePicture();
        m_pictures = {};
        returnMemorySoon();
        track(Closed);
    });
    closeWithParent(m_imagePreview);
    track(Opened);
    showPreviewCentered(m_imagePreview);
}

void CoursewarePreviewMgr::closeImagePreview()
{
    if (m_imagePreview)
        m_imagePreview->close();
}
