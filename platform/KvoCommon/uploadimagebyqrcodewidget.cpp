/*
 * Lets a phone send pictures through a QR code and hands them on as signals. requestCode asks the
 * cloud for a page address, showCode draws it and waits for the phone, fetchPictures downloads
 * what the phone names, and acceptPictures emits the result. One stacked layout shows the
 * progress, the code or the failure, and the failure's refresh button starts again at requestCode.
 * A request's id ties the page to the answer awaited, and m_downloads is non-null from the first
 * accepted answer until a download error.
 */
#include "uploadimagebyqrcodewidget.h"

#include "pictureloader.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/kvohttpresponseparser.h>
#include <KvoUtils/kvoutils.h>
#include <KvoUtils/multiplefiledownloader.h>
#include <KvoWidgets/kvoqrcodestates.h>

#include <QCloseEvent>
#include <QImageReader>
#include <QJsonDocument>
#include <QLabel>
#include <QShortcut>
#include <QStackedLayout>
#include <QTemporaryDir>
#include <QVBoxLayout>

namespace {

constexpr QSize CodeSize(220, 220);
constexpr int MostPictures = 50; // at once

// The board reads them when it likes.
const QTemporaryDir &folder()
{
    // Made at first use and removed with its contents when the program ends, so the files outlive
    // the window that fetched them.
    static const QTemporaryDir pictures;
    return pictures;
}

} // namespace

UploadImageByQRCodeWidget::UploadImageByQRCodeWidget(QWidget *parent)
    : QWidget(parent, Qt::Dialog)
    , m_making(new KvoQRcodeGenerating(this))
    , m_code(new KvoQRcodeSucessWidget(this))
    , m_failure(new KvoQRcodeGeneratError(this))
{
    setWindowTitle(qtTrId("ID_Edb_UploadByQRC"));
    // A QWidget subclass paints its style-sheet background only with this attribute.
    setAttribute(Qt::WA_StyledBackground);
    setStyleSheet(QStringLiteral("UploadImageByQRCodeWidget{background:#FFFFFF;}"));

    // The three states share one box of fixed size, so the window doesn't jump when they change.
    auto *states = new QWidget(this);
    states->setFixedSize(CodeSize);
    m_states = new QStackedLayout(states);
    m_states->addWidget(m_making);
    m_states->addWidget(m_code);
    m_states->addWidget(m_failure);
    m_code->setFixedSize(CodeSize);
    auto *tip = new QLabel(qtTrId("ID_Edb_ScanToSendPictures"), this);
    tip->setAlignment(Qt::AlignCenter);
    tip->setWordWrap(true);
    tip->setStyleSheet(QStringLiteral("color:#232323;font-size:14px;"));

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(40, 30, 40, 24);
    layout->setSpacing(16);
    layout->addWidget(states);
    layout->addWidget(tip);
    layout->setSizeConstraint(QLayout::SetFixedSize);
    // A plain QWidget doesn't close on Escape by itself. Going through close() also brings
    // closeEvent, and with it rejectUploadImage.
    connect(new QShortcut(Qt::Key_Escape, this), &QShortcut::activated, this, &QWidget::close);

    connect(
        m_failure, &KvoQRcodeGeneratError::refreshBtnClicked, this, &UploadImageByQRCodeWidget::requestCode);
    connect(&m_phone, &CommandUploadPhoto::response, this, &UploadImageByQRCodeWidget::fetchPictures);
    requestCode();
}

UploadImageByQRCodeWidget::~UploadImageByQRCodeWidget() = default;

void UploadImageByQRCodeWidget::requestCode()
{
    // Each attempt has an id of its own. The handler keeps a copy, so the code shown and the
    // answer awaited belong to the same request.
    const QString requestId = KvoBaseUtils::createUuid();
    const auto onPage
        = [this, requestId](const QJsonObject &page, int networkError, int errorNo, const QString &) {
              const QString path = page.value(QLatin1String("pageUrl")).toString();
              m_making->stop();
              // All three must hold for a code to appear: networkError 0, errorNo 1 and a page
              // address. A reply with 0 and 1 but no pageUrl still ends at the failure state.
              if (networkError != 0 || errorNo != 1 || path.isEmpty())
                  m_states->setCurrentWidget(m_failure);
              else
                  showCode(KvoBaseUtils::urlSplicing({KvoEngine::CoreEngine::instance()->webHost(), path}),
                      requestId);
          };
    KvoHttpManager::requestGetQRCode(
        KvoHttpManager::PicturesTag,
        KvoBaseUtils::jsonObjectToString({{QStringLiteral("requestUUid"), requestId}}), {},
        [onPage](const QSharedPointer<ResponsePod> &response) {
            KvoHttpResponseParser::commonParseDataObjectAndErrors(response, onPage);
        },
        QSharedPointer<CommonPostParamPod>::create(0, this));
    m_states->setCurrentWidget(m_making);
    m_making->start();
}

void UploadImageByQRCodeWidget::showCode(const QString &address, const QString &requestId)
{
    constexpr int Border = 2;
    QPixmap code;
    // The generated code arrives as encoded image data, and loadFromData finds out the format from
    // the data itself.
    code.loadFromData(KvoUtils::genQrCode(address, Border, Qt::black, QStringLiteral("#FFFFFF")));
    m_code->setQrCodeixmap(code, 0);
    m_code->setToolTip(address);
    m_states->setCurrentWidget(m_code);
    m_phone.await(requestId);
}

void UploadImageByQRCodeWidget::fetchPictures()
{
    // Text that isn't a JSON array gives an empty list, which the next check ignores, so the code
    // stays on view.
    const QJsonArray sent = QJsonDocument::fromJson(m_phone.getPhotoData().toUtf8()).array();
    // m_downloads also bars a second answer. It is reset only after an error, so a window whose
    // downloads have succeeded takes no further pictures.
    if (m_phone.getTag() != CommandUploadPhoto::PicturesTag || sent.isEmpty() || m_downloads)
        return;
    m_phone.await({});
    m_states->setCurrentWidget(m_making);
    m_making->start();

    m_downloads = new MultipleFileDownloader(2, this);
    QStringList files;
    for (const QJsonValue &path : sent) {
        // Of 53 pictures sent, the first 50 are fetched and the last 3 are left out.
        if (files.size() == MostPictures)
            break;
        // A fresh name for each file keeps pictures apart whatever the phone calls them. It has no
        // extension, so readers must tell the format from the content.
        files.append(folder().filePath(KvoBaseUtils::createUuid()));
        m_downloads->appendPayload(
            KvoBaseUtils::urlSplicing({KvoEngine::CoreEngine::instance()->webHost(), path.toString()}),
            files.last());
    }
    m_downloads->setNoMoreFiles(true);
    // The lambda keeps its own copy of the paths, in the order in which the phone sent them.
    connect(
        m_downloads, &MultipleFileDownloader::sigFinished, this, [this, files] { acceptPictures(files); });
    // An error gives up the whole set. The downloader is emitting this signal, so it may only be
    // deleted later, and the null pointer lets the next attempt start.
    connect(m_downloads, &MultipleFileDownloader::sigError, this, [this] {
        m_downloads->deleteLater();
        m_downloads = nullptr;
        m_making->stop();
        m_states->setCurrentWidget(m_failure);
    });
    m_downloads->start();
}

// One picture is loaded here and passed on as a pixmap. Several are passed as paths with sizes,
// which spares holding up to 50 decoded pictures in memory.
void UploadImageByQRCodeWidget::acceptPictures(const QStringList &files)
{
    if (files.size() == 1) {
        auto *loader = new PictureLoader(this);
        // Loading ends in the callback, and a picture that can't be read is reported as a null
        // pixmap.
        loader->loadFile(files.first(), [this](const ScaledPicture &picture) {
            emit acceptUploadImage(picture.isNull() ? QPixmap() : QPixmap::fromImage(picture.full()));
        });
        return;
    }
    std::vector<std::pair<QString, QSize>> pictures;
    // The reader is asked for the size only, not for the decoded picture. The size is invalid
    // where it can't be told.
    for (const QString &file : files)
        pictures.emplace_back(file, QImageReader(file).size());
    emit acceptUploadMultipleImages(pictures);
}

void UploadImageByQRCodeWidget::closeEvent(QCloseEvent *event)
{
    QWidget::closeEvent(event);
    emit rejectUploadImage();
}
