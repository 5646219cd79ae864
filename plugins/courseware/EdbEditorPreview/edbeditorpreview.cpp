/*
 * Builds the window, opens boards in it and switches between looking and editing. A board that
 * exists is loaded by openEdb() or openLocalEdb(), while a new one is edited at once.
 * beginLoading() comes before a load, which ends in loadEdbFinishedSlot() or loadEdbFailedSlot();
 * there m_isLoadingCache tells whether a cached copy was being read. After loading, offerCache()
 * may propose a copy left unsaved or not uploaded, which then takes the same path. Closed windows
 * that are still writing hold s_leaving, and offerCache() waits until they have let go.
 */
#include "edbeditorpreview.h"

#include "common/cloudfileoperation.h"
#include "common/replacedfile.h"
#include "common/repolish.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "common/timedspinner.h"
#include "coursewaredownloader/coursewaredownloader.h"
#include "kvolineedit.h"
#include "paintertoolwidget.h"
#include "toolpopups.h"

#include <KvoBase/wholefile.h>
#include <KvoBasicWidgets/framelessmanager.h>
#include <KvoPainter/kvoxpainter.h>
#include <KvoTouchSupport/kvogesture.h>
#include <KvoUtils/kvoutils.h>
#include <LinkEngine/model.h>

#include <QAction>
#include <QCoreApplication>
#include <QDateTime>
#include <QDebug>
#include <QFile>
#include <QFileInfo>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPushButton>
#include <QThreadPool>
#include <QTimer>

#include <memory>

namespace {

constexpr QSize SmallestSize(1280, 687); // the board in its own size, between the bars
constexpr int SpinnerLimitMs = 10000;
constexpr int LongestLoadMs = 60 * 60 * 1000; // it covers the board alone, and each load ends

// The parts in single quotes are taken literally by the date format. The name ends in .edb, by
// which trackUse() tells a board from other files.
QString newBoardName()
{
    return trId("ID_EdbEditorPreview_New") + QLatin1String("Zembra")
        + trId("ID_Blackboard_WritingOnnlackboard")
        + QDateTime::currentDateTime().toString(QStringLiteral("'_'yyyyMMdd'_'hhmmss'.edb'"));
}

QString styleSheetOfHost()
{
    QFile file(QStringLiteral(":/EdbEditor/images/EdbEditor/EdbEditorPreview.qss"));
    return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}

// Held by all windows that have closed and still write what the next one offers. It goes with the last.
std::weak_ptr<QObject> s_leaving;

// Makes the token, or joins the one that another closing window holds. The last holder may let go
// on a writer's thread, so deleteLater() leaves the deletion to the thread the object lives in;
// its destroyed() signal then wakes a waiting offerCache().
std::shared_ptr<QObject> holdLeaving()
{
    std::shared_ptr<QObject> leaving = s_leaving.lock();
    if (!leaving) {
        leaving.reset(new QObject(qApp), [](QObject *object) { object->deleteLater(); }); // on any thread
        s_leaving = leaving;
    }
    return leaving;
}

} // namespace

// Members are initialised in the order of their declaration, m_fileKey first. The later ones
// therefore read m_fileKey and not key, which has been moved from by then.
EdbEditorPreview::EdbEditorPreview(FileKey key, QString fileName, bool allowOperate, QWidget *parent)
    : QWidget(parent)
    , m_fileKey(std::move(key))
    , m_fileKind(m_fileKey.kind)
    , m_isNewBoard(false)
    , m_canShare(mayShareBoard(m_fileKey, allowOperate))
    , m_fileName(std::move(fileName))
    , m_downloader(new CoursewareDownloader(m_fileKey, this))
{
    initUi();
    showPageLimit();
    showButtons();
}

EdbEditorPreview::EdbEditorPreview(FileKey key, QWidget *parent)
    : QWidget(parent)
    , m_fileKey(std::move(key))
    , m_fileKind(m_fileKey.kind)
    , m_isNewBoard(true)
    , m_canShare(true)
    , m_fileName(newBoardName())
    , m_hasEditPermission(true)
    , m_isLoaded(true)
    , m_downloader(new CoursewareDownloader(m_fileKey, this))
{
    initUi();
    setEditing(true);
    // Queued, so that the question opens from the event loop and not inside the constructor. A new
    // board has the id 0, under which its copies are looked up.
    QMetaObject::invokeMethod(this, &EdbEditorPreview::offerCache, Qt::QueuedConnection);
}

EdbEditorPreview::~EdbEditorPreview()
{
    qInfo("~EdbEditorPreview");
    // The cache is let go on the writer's thread, behind the writes queued before it, and the
    // token only after the cache. In the other order a waiting window could look for copies too
    // early. The token is taken right here, so a window opened from now on already waits.
    m_writer->start([cache = std::move(m_cache), leaving = holdLeaving()]() mutable {
        cache.reset();
        leaving.reset();
    });
}

void EdbEditorPreview::initUi()
{
    setStyleSheet(styleSheetOfHost());
    setAttribute(Qt::WA_TranslucentBackground);
    // A closed window deletes itself, which is why methods that show a message box hold a QPointer
    // to it.
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowTitle(m_fileName);
    setMinimumSize(SmallestSize);
    resize(SmallestSize);

    // Has to come before the steps below: the spinner needs m_mainFrame, makeFrame() the height of
    // the title bar, and addSaveKey() the board.
    initMainWidget();
    m_saving = new TimedSpinner(this, SpinnerLimitMs);
    m_loadingWidget = new TimedSpinner(m_mainFrame, LongestLoadMs);

    makeFrame();
    addSaveKey(Qt::CTRL | Qt::Key_S, &EdbEditorPreview::slotSaveWithScaledImages);
    addSaveKey(Qt::CTRL | Qt::SHIFT | Qt::Key_S, &EdbEditorPreview::slotSaveWithUnscaledImages);
    addSaveKey(Qt::CTRL | Qt::SHIFT | Qt::Key_E, &EdbEditorPreview::slotSaveWithScaled150Images);
    initSaving();
}

// Runs again when onShotFinished() has destroyed the native window, since the frame belongs to the
// window handle.
void EdbEditorPreview::makeFrame()
{
    FramelessManager::createWindowHandle(this);
    FramelessManager::Options options;
    options.titleHeight = m_titleBar->height();
    options.isResizable = true;
    options.isFixed = [this](QPoint) { return isMaximized(); };
    FramelessManager::addWindow(windowHandle(), options);
}

void EdbEditorPreview::addSaveKey(int key, void (EdbEditorPreview::*save)())
{
    auto *action = new QAction(this);
    action->setShortcut(key);
    connect(action, &QAction::triggered, this, save);
    // A shortcut works only for an action that a widget carries; being the child of one isn't
    // enough.
    m_edbView->addAction(action);
}

void EdbEditorPreview::slotSaveWithScaledImages()
{
    saveByKey(1);
}

void EdbEditorPreview::slotSaveWithUnscaledImages()
{
    saveByKey(0);
}

void EdbEditorPreview::slotSaveWithScaled150Images()
{
    saveByKey(2);
}

void EdbEditorPreview::saveByKey(int imageMode)
{
    // The same button reads Edit while the board is only looked at, so being enabled isn't enough
    // to allow a save.
    if (m_isEditing && m_EditSaveBtn->isEnabled())
        saveBoard(imageMode);
}

// --- Opening

void EdbEditorPreview::openEdb(QString url, quint64 ownerUid, quint64 fileId)
{
    // Needs url before it is moved into m_edbUrl below.
    m_downloader->setFileUrl(url);
    m_fileId = fileId;
    m_edbUrl = std::move(url);
    m_ownerUid = ownerUid;
    beginLoading();
    m_edbView->loadEdbFromUrl(ownerUid, m_edbUrl, true);
    m_edbView->setBoardTool(BoardToolBase());

    // A class file counts as the user's own whoever owns it. With owner 5 and user 7, another file
    // gives no permission here, and in both cases mayEditBoardFile() has to agree.
    const bool isOwn = ownerUid == Model::getLocalUserId() || m_fileKey.isClassFile;
    if (isOwn && mayEditBoardFile(m_fileKey, rights())) {
        qInfo() << "EdbEditorPreview has permission for ID:" << ownerUid;
        m_hasEditPermission = true;
    } else {
        qInfo() << "EdbEditorPreview has no permission for ID:" << ownerUid;
    }
}

void EdbEditorPreview::openLocalEdb(QString path)
{
    m_localFilePath = std::move(path);
    // Taken before the load begins, to compare with the file when a save is to replace it.
    m_localVersion = localVersion(m_localFilePath);
    setWindowFilePath(m_localFilePath);
    beginLoading();
    m_edbView->loadEdbFile(m_localFilePath);
    m_edbView->setBoardTool(BoardToolBase());
    m_hasEditPermission = true;
}

// Goes before the load itself; the two slots that end a load take the flag and the spinner back.
void EdbEditorPreview::beginLoading()
{
    m_isLoading = true;
    m_loadingWidget->start();
    showButtons();
}

void EdbEditorPreview::loadEdbFinishedSlot()
{
    m_loadingWidget->stop();
    placeBoard(); // its pages may have another shape
    // Read and cleared in one step, so that the next load counts as an ordinary one.
    const bool isOfCache = std::exchange(m_isLoadingCache, false);
    const bool isLocal = m_fileKind == FileKey::LocalBoard;
    if (isOfCache && isLocal) {
        m_undecidedBoard = m_cache->takeUnsentBoard(0, std::exchange(m_localCachePath, {}));
    } else if (isOfCache) {
        m_hasUnuploadedChanges = true;
        m_isUndecided = true; // the cloud may have newer ones
        // Read from the old path, which the next line replaces.
        m_base = baseIn(m_localCachePath);
        m_localCachePath = m_cache->takeUnsentBoard(m_fileId, m_localCachePath);
    } else if (!m_hasUnuploadedChanges) {
        // Skipped when loadLastSave() has read a local save again, because its changes still rest
        // on the earlier base.
        m_base = m_edbView->sourceVersion();
    }
    m_isLoading = false;
    m_isLoaded = true;
    // Only the copy of a local board counts as modified, as it holds changes that the file itself
    // lacks. The copy of a cloud board counts as saved, and m_hasUnuploadedChanges marks it as
    // waiting for its upload.
    m_edbView->setModified(isOfCache && isLocal);
    showPageLimit();
    showBackgroundColor();
    showButtons();
    const bool isKept = m_fileKind == FileKey::CloudFile || m_fileKind == FileKey::SharedFile
        || m_fileKind == FileKey::HomeworkFile || isLocal;
    // A cached copy ends its load here too, and m_cacheLoaded keeps it from bringing up another
    // offer. After editing, the user has already decided about the changes.
    if (!m_returnedFromEdit && !m_cacheLoaded && isKept)
        offerCache();
}

void EdbEditorPreview::loadEdbFailedSlot(QString reason)
{
    m_loadingWidget->stop();
    m_isLoading = false;
    showButtons();
    // The board shows what the cloud has, and the file stays for another try.
    if (std::exchange(m_isLoadingCache, false))
        m_localCachePath.clear();
    const QPointer<EdbEditorPreview> self(this);
    ThemeMessageBox<1>::warning(this, KvoUtils::getMessageBoxTitle(QMessageBox::Warning), reason);
    // When only a reload or a cached copy fails, m_isLoaded is still true from before and the
    // window stays open.
    if (self && !m_isLoaded)
        close(); // there is nothing in it
}

// Files of this computer have no id in the cloud.
quint64 EdbEditorPreview::idInCache() const
{
    // The path is made absolute first, so that a relative and a full path to one file lead to the
    // same id. The version's text is read as a hexadecimal number.
    return m_fileKind == FileKey::LocalBoard
        ? contentVersion(QFileInfo(m_localFilePath).absoluteFilePath().toUtf8()).toULongLong(nullptr, 16)
        : m_fileId;
}

void EdbEditorPreview::offerCache()
{
    // This pointer holds the token until the connection below stands, so destroyed() can't slip by
    // unheard. The connection ends with this window, should it close while it waits.
    if (const std::shared_ptr<QObject> leaving = s_leaving.lock()) {
        const auto offer = [this] {
            if (!m_edbView->isModified()) // else the next time: it would replace new drawings
                offerCache();
        };
        connect(leaving.get(), &QObject::destroyed, this, offer, Qt::QueuedConnection);
        return;
    }
    const QString path = m_cache->unsentBoard(idInCache());
    qInfo() << "localCacheFile" << path;
    if (path.isEmpty())
        return;
    const bool hasArrived = m_base && m_base->contains(contentVersion(WholeFile::read(path)));
    // The removal is part of the condition: a file that can't be removed is offered instead, as
    // calling again could find it forever. With two copies that have arrived and one that hasn't,
    // two calls remove a file each and the third offers the last.
    if (hasArrived && QFile::remove(path)) { // its program ended before it heard so
        offerCache();
        return;
    }

    setWindowFilePath(path); // the client leaves it to this window
    const QPointer<EdbEditorPreview> self(this);
    // The order matters: a local board and a new one are sorted out first, so isOutdated() is
    // asked only with an id of the cloud.
    const QString text = m_fileKind == FileKey::LocalBoard ? trId("ID_EdbEditorPreview_UnsavedChanges")
        : m_fileId == 0                                    ? trId("ID_EdbEditorPreview_UnsavedBoard")
        : m_cache->isOutdated(m_fileId, path)              ? trId("ID_EdbEditorPreview_OlderLocalCache")
                                              : trId("ID_EdbEditorPreview_AnUnuploadedLocalCache");
    const auto answer = ThemeMessageBox<1>::offerUnsaved(this, trId("ID_EdbEditorPreview_loadCache"), text);
    if (!self)
        return;
    // Any answer but these two leaves the file where it is, for a later offer. The flags are set
    // before the load starts, because the slots that end it read them.
    if (answer == QMessageBox::Yes) {
        m_cacheLoaded = true;
        m_isLoadingCache = true;
        m_localCachePath = path;
        beginLoading();
        m_edbView->loadEdbFile(path);
    } else if (answer == QMessageBox::Discard) {
        QFile::remove(path);
    }
}

// --- Looking and editing

BoardRights EdbEditorPreview::rights() const
{
    return {m_canShare, m_isNewBoard, Model::getLocalUserId()};
}

void EdbEditorPreview::setEditing(bool on)
{
    m_isEditing = on;
    m_returnedFromEdit = !on;
    m_edbView->setEditable(on);
    showPageLimit();
    m_toolStrip->setVisible(on);
    m_toolStrip->raise();

    // One finger draws or scrolls.
    QWidget *board = m_edbView->viewport();
    // The gesture of the other mode is let go first, so the board doesn't hold both. In editing
    // two fingers scroll and one is left for drawing.
    KvoGesture::ungrab(board, on ? KvoGesture::FingerScroll : KvoGesture::TwoFingerScroll);
    KvoGesture::grab(board, on ? KvoGesture::TwoFingerScroll : KvoGesture::FingerScroll);

    if (on) {
        resetPenTool();
    } else {
        // Popups and the upload by phone could still act on a board that is now only looked at.
        m_popups->close();
        closeImageUpload();
        m_edbView->setBoardTool(BoardToolBase());
    }
    showButtons();
}

void EdbEditorPreview::EditCancelSaveSlot()
{
    returnBtnSlot();
}

void EdbEditorPreview::showName(const QString &name)
{
    m_fileName = name;
    m_fileNameEdit->setText(name);
    setWindowTitle(name);
}

void EdbEditorPreview::setMinBtnVisible(bool visible)
{
    m_minBtn->setVisible(visible);
}

void EdbEditorPreview::startLoading(QString text)
{
    m_saving->start(text);
}

void EdbEditorPreview::stopLoading()
{
    m_saving->stop();
}

// --- Window

void EdbEditorPreview::minBtnSlot()
{
    showMinimized();
}

void EdbEditorPreview::maxBtnSlot()
{
    if (isMaximized())
        showNormal();
    else
        showMaximized();
}

void EdbEditorPreview::changeEvent(QEvent *event)
{
    QWidget::changeEvent(event);
    if (event->type() != QEvent::WindowStateChange || !m_maxBtn)
        return;
    // Qt doesn't apply a style sheet anew when a dynamic property changes, hence the repolish()
    // below. m_maxBtn is null until the title bar is built, and state changes before that are
    // passed over.
    m_maxBtn->setProperty("isMaximized", isMaximized());
    m_maxBtn->setAttribute(Qt::WA_UnderMouse, false); // it has gone from below the pointer
    repolish(m_maxBtn);
}

void EdbEditorPreview::mouseDoubleClickEvent(QMouseEvent *event)
{
    if (event->button() == Qt::LeftButton && m_titleBar->geometry().contains(event->pos()))
        maxBtnSlot();
}

void EdbEditorPreview::keyPressEvent(QKeyEvent *event)
{
    // The right arrow ends here: without the base class the event stays accepted and isn't passed
    // to a parent.
    if (event->key() != Qt::Key_Right)
        QWidget::keyPressEvent(event);
}

// Only listens; after its own steps each event is left to the base class, so the watched widget
// still gets it.
bool EdbEditorPreview::eventFilter(QObject *watched, QEvent *event)
{
    const bool isPress = event->type() == QEvent::MouseButtonPress;
    if (isPress && watched != m_gotoPage)
        closeSaveAsMenu();

    if (watched == m_mainFrame && event->type() == QEvent::Resize)
        placeBoard();
    if (watched == m_gotoPage && event->type() == QEvent::KeyPress) {
        const int key = static_cast<QKeyEvent *>(event)->key();
        if (key == Qt::Key_Return || key == Qt::Key_Enter)
            onPageNumChanged();
    }
    if (watched == m_gotoPage && event->type() == QEvent::FocusIn)
        QTimer::singleShot(0, m_gotoPage, &QLineEdit::selectAll); // after the press that brought the focus
    // Leaving the field counts as entering the number, if the user has changed it; text set by the
    // program clears isModified(). On page 2, typing a valid 3 goes there, while an emptied field
    // isn't acceptable and is set back to the current page.
    if (watched == m_gotoPage && event->type() == QEvent::FocusOut && m_gotoPage->isModified()) {
        if (m_gotoPage->hasAcceptableInput())
            onPageNumChanged();
        else
            edbPageNumModifiedSlot(m_edbView->currentPage());
    }
    return QWidget::eventFilter(watched, event);
}

// --- Usage

void EdbEditorPreview::trackUse(const QString &operation, const QMap<QString, QVariant> &values) const
{
    // Something has to stand before the ending: a.edb with its 5 characters is a board, .edb alone
    // with 4 isn't. The comparison minds case, so a.EDB isn't one either.
    const bool isBoard = m_fileName.size() > 4 && m_fileName.endsWith(QLatin1String(".edb"));
    QMap<QString, QVariant> event{
        {QStringLiteral("operation_type"), operation},
        {QStringLiteral("file_type"), isBoard ? QStringLiteral("Zembra板书") : QStringLiteral("Zembra文件")},
        {QStringLiteral("file_name"), m_fileName},
        {QStringLiteral("file_id"), m_fileId},
    };
    // Inserted last, so a caller's value replaces the one above that has the same key.
    for (auto value = values.begin(); value != values.end(); ++value)
        event.insert(value.key(), value.value());
    trackCloudFileOperation(m_fileKey, event);
}
