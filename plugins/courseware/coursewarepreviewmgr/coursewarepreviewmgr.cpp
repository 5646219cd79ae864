/*
 * Joins the resolver to the viewers and looks after the preview windows from creation to closing.
 * A request waits in m_previewRequests until m_fileDetail signals what the file is; the matching
 * open slot then takes its window from createPreviewWidget(), fills it and has it shown over the
 * client. An answer for which no request is waiting any more opens nothing. Once a window reports
 * that it has finished, its entry goes, so that the same file can be opened anew.
 */
#include "coursewarepreviewmgr.h"

#include "common/gesturegeometry.h"
#include "coursewarefiledetail/coursewarefiledetail.h"
#include "coursewarepreviewwidget/coursewarepreviewwidget.h"
#include "documentEditor/documenteditorform.h"
#include "picturedownload.h"

#include <KvoBase/opaquecommonpod.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoTouchSupport/kvotouch.h>

#include <QScreen>
#include <QShortcut>
#include <QWindow>

namespace {

// By type of file. Filled while the libraries load.
QHash<QString, CoursewarePreviewMgr::View> &addedViewers()
{
    // Local to the function, so it is built on the first call. Viewers enter themselves while
    // static objects of other sources are being set up, in an order that C++ leaves open; a plain
    // global might not exist yet by then.
    static QHash<QString, CoursewarePreviewMgr::View> viewers;
    return viewers;
}

} // namespace

CoursewarePreviewMgr::CoursewarePreviewMgr(QObject *parent)
    : ICoursewareMgr(parent)
    , m_fileDetail(new CoursewareFileDetail(this, false, nullptr))
    , m_pictureDownload(new PictureDownload(this))
{
    connectFileDetailSignals();
    // With this as context the connection ends with the manager, so the lambda can't write to one
    // that is gone.
    connect(KvoTouch::instance(), &KvoTouch::mousePressed, this,
        [this](QWindow *, const QPoint &pos) { m_lastPressPos = pos; });
    connect(
        m_pictureDownload, &PictureDownload::tryFailed, this, &CoursewarePreviewMgr::reportGalleryFailure);
    const auto *client = ImSignalObject::instance();
    connect(client, &ImSignalObject::menuOpenLocalFile, this, &CoursewarePreviewMgr::onOpenLocalFile);
    connect(client, &ImSignalObject::menuOpenMavoDeskFile, this, &CoursewarePreviewMgr::onOpenMavoDeskFile);
}

// What was found out of a file goes to its viewer, unless the file was withdrawn meanwhile.
template <class... Values, class Open>
void CoursewarePreviewMgr::onResolved(void (CoursewareFileDetail::*signal)(FileKey, Values...), Open open)
{
    // Values is deduced from the signal, so one template serves signals with different arguments.
    // std::invoke takes member functions as well as lambdas, passing the manager as the object to
    // the first and as the first argument to the second.
    connect(m_fileDetail, signal, this, [this, open](const FileKey &fileKey, const Values &...values) {
        if (m_pictures.isCurrent(fileKey))
            copeFileNotSupport(fileKey, fileKey.fileType); // only its name is that of a picture
        else if (m_previewRequests.contains(fileKey))
            std::invoke(open, this, fileKey, values...);
    });
}

void CoursewarePreviewMgr::connectFileDetailSignals()
{
    using Detail = CoursewareFileDetail;
    using Manager = CoursewarePreviewMgr;

    onResolved(&Detail::signalEdbFile, &Manager::openEdbFile);
    onResolved(&Detail::signalH5pptFile, &Manager::openH5pptFile);
    onResolved(&Detail::signalH5pptV10File, &Manager::openH5pptV10File);
    onResolved(&Detail::signalH5IpptFile, &Manager::openIpptFile);
    onResolved(&Detail::signalH5EpptFile, &Manager::openEpptFile);
    onResolved(&Detail::signalVideoFile, &Manager::openVideoFile);
    // The signal carries one value more than openAudioFile() takes; the lambda drops it. The PDF
    // signal below is treated the same way.
    onResolved(
        &Detail::signalAudioFile, [](Manager *self, const FileKey &key, const QString &url, const auto &) {
            self->openAudioFile(key, url);
        });
    onResolved(
        &Detail::signalPdfFile, [](Manager *self, const FileKey &key, const QString &url, const auto &) {
            self->openPdfFile(key, url);
        });
    onResolved(&Detail::signalTextFile, &Manager::openTextFile);
    onResolved(&Detail::signalEgameFile, &Manager::openEgameFile);
    onResolved(&Detail::signalEdlinkFile, &Manager::openEdlinkFile);
    onResolved(&Detail::signalEdurlFile, &Manager::openEduFile);
    onResolved(&Detail::signalEdxFile, &Manager::openEduFile);
    onResolved(&Detail::signalDocumentFile, &Manager::openDocumentFile);
    onResolved(&Detail::signalExcelFile, &Manager::openExcelFile);
    onResolved(&Detail::signalOtherFile, &Manager::openOtherFile);

    // Connected without onResolved(), so these slots get every such signal, whether or not a
    // request is still waiting. Any check for that is up to them.
    connect(m_fileDetail, &Detail::signalImageFile, this, &Manager::openImageFile);
    connect(m_fileDetail, &Detail::signalOpenShareEdocFile, this, &Manager::onOpenShareEdocFile);
    connect(m_fileDetail, &Detail::signalFileError, this, &Manager::copeFileError);
    connect(m_fileDetail, &Detail::signalNotSupport, this, &Manager::copeFileNotSupport);
}

void CoursewarePreviewMgr::onOpenMavoDeskFile(qulonglong fileId)
{
    // The id goes in as sourceId, while userFileId stays 0. The user who is logged in counts as
    // the owner, and the name is left empty, as the signal brings the id alone.
    previewFile(0, KvoEngine::CoreEngine::instance()->userId(), QString(), false, 0, 0, FileKey::MavoDesk,
        nullptr, 0, 0, fileId, 0, QString(), QString(), QString(), 0, 1, 0, 0, 0, 0, QString(), 0, 0, 0);
}

// --- For the viewers

bool CoursewarePreviewMgr::addViewer(const QString &fileType, const QStringList &outputs, const View &view)
{
    // Entering a type a second time replaces its earlier viewer. The result can initialise a
    // static variable, which lets a source enter its viewer on loading.
    addedViewers().insert(fileType, view);
    return CoursewareFileDetail::addType(fileType, outputs, false);
}

void CoursewarePreviewMgr::openOtherFile(FileKey fileKey, QString fileUrl)
{
    auto *window = createPreviewWidget(fileKey);
    // Needs a viewer entered for this very type: for an unknown one value() gives an empty
    // function, and calling that throws std::bad_function_call.
    addedViewers().value(fileKey.fileType)(window, fileUrl);
    showPreviewCentered(window);
}

CoursewarePreviewWidget *CoursewarePreviewMgr::createPreviewWidget(const FileKey &fileKey)
{
    // A copy, so it stays valid whatever happens to the entry. If it has no name, the title falls
    // back on the one in the key.
    const PreviewRequest request = m_previewRequests.value(fileKey);
    auto *window = new CoursewarePreviewWidget(fileKey,
        request.fileName.isEmpty() ? fileKey.fileName : request.fileName, request.fileUrl,
        fileKey.allowOperate);
    m_previewRequests.setWindow(fileKey, window);
    connect(window, &CoursewarePreviewWidget::signalCoursewarePreviewFinished, this,
        [this, window](const QSharedPointer<OpaqueCommonPod> &context) {
            // Done before the signal is passed on: a client that asks for the same file in its
            // handler then gets a new window, not this finished one.
            m_previewRequests.removeWindow(window); // it is still there, but can't be shown again
            if (auto *document = window->findChild<DocumentEditorForm *>(); document && m_parentWidget)
                document->keepWork(m_parentWidget->window(), window->windowTitle());
            emit signalCoursewarePreviewFinished(context);
        });
    connect(window, &CoursewarePreviewWidget::signalPlayVideo, this, &CoursewarePreviewMgr::onPlayVideo);
    connect(window, &CoursewarePreviewWidget::signalStaticPptToEppt, this,
        &CoursewarePreviewMgr::onStaticPptToEppt);
    connect(window, &CoursewarePreviewWidget::signalWordToEdoc, this, &CoursewarePreviewMgr::onWordToEdoc);
    connect(window, &CoursewarePreviewWidget::signalShareFile, this, &CoursewarePreviewMgr::onShareRequested);
    closeWithParent(window);

    // Both settings have to be made while the window is hidden, since Qt applies a change of
    // modality only when a window is next shown.
    const auto setModal = [window](bool isModal) {
        window->setMinButtonVisible(false); // put away, it would still hold up all others
        window->setWindowModality(isModal ? Qt::ApplicationModal : Qt::NonModal);
    };
    if (fileKey.kind == FileKey::HomeworkFile || fileKey.kind == FileKey::JsonVideo) {
        setModal(true);
        // A child of the window and gone with it. Without auto-repeat, holding the key down asks
        // to close just once.
        auto *escape = new QShortcut(Qt::Key_Escape, window);
        escape->setAutoRepeat(false);
        connect(escape, &QShortcut::activated, window, &CoursewarePreviewWidget::on_btn_close_clicked);
    }
    // Comes last, so the caller's options win over the kind of file. A homework file with modal
    // set to false ends up non-modal, yet keeps its Escape key. The parameters may be null, as
    // openHomeworkFile() takes them from its caller.
    if (fileKey.previewParams && fileKey.previewParams->useWindowOptions)
        setModal(fileKey.previewParams->modal);
    return window;
}

void CoursewarePreviewMgr::placeOverClient(QWidget *window)
{
    if (!m_parentWidget)
        return;
    const QWidget *client = m_parentWidget->window();
    const QRect screen = client->screen()->availableGeometry();
    const QSize least = window->minimumSize().expandedTo(window->minimumSizeHint());
    // A minimum larger than the screen would undo the smaller size set below. With a least size of
    // 1200x900 on a screen of 1280x720, the minimum becomes 1200x720, and so does the height of
    // the place.
    if (least != least.boundedTo(screen.size()))
        window->setMinimumSize(least.boundedTo(screen.size()));
    QRect place(QPoint(), window->size().expandedTo(least).boundedTo(screen.size()));
    place.moveCenter(client->geometry().center());
    place = panned(place, {}, screen);
    window->setGeometry(place);
    // The handle is null until the window has a native counterpart; before that, setGeometry() is
    // all there is to do.
    if (QWindow *handle = window->windowHandle())
        handle->setPosition(place.topLeft()); // else the system moves what is in the screen's corner already
}

void CoursewarePreviewMgr::showPreviewCentered(QWidget *window)
{
    // The client's window may have gone while the resolver was still at work, so it is looked at
    // again here and not just on request.
    if (!m_parentWidget) {
        window->close(); // hidden it would play all the same, and the file couldn't be opened again
        return;
    }
    placeOverClient(window);
    window->show();
}

// It may ask its user first, and meanwhile everything goes on: not while its parent is only half there.
void CoursewarePreviewMgr::closeWithParent(QWidget *window)
{
    // Bound to the parent of this moment: a later setParentWidget() doesn't move windows that are
    // open already. Being queued, the close runs from the event loop, after the parent's
    // destructor has finished.
    if (m_parentWidget)
        connect(m_parentWidget, &QObject::destroyed, window, &QWidget::close, Qt::QueuedConnection);
}
