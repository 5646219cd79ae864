/*
 * Saves the board to a local file, the cache or the cloud, and offers saving under another name.
 * saveBoard() picks the target; the local routes meet in writeBoard(), which takes a snapshot,
 * writes it on another thread and hands the saved revision to a callback. The mark for unsaved
 * changes goes only if that revision is still the current one. A local save raises m_saves when it
 * begins and comes to saveEnded() when it is written, fails or is refused, though a cloud file may
 * go on to an upload first.
 */
#include "edbeditorpreview.h"

#include "boardfiletype.h"
#include "common/cloudfileoperation.h"
#include "common/localfile.h"
#include "common/replacedfile.h"
#include "common/textid.h"
#include "common/thememessagebox.h"

#include <async/qtfuture.h>
#include <KvoBasicWidgets/kvomenu.h>
#include <KvoContactsEngine/contactsengine.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoHomework/homeworkrecordbar.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/kvoxpainter.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/savetoclouddiskwidget.h>

#include <QDebug>
#include <QFileDialog>
#include <QPushButton>
#include <QtConcurrent>
#include <QTimer>

#include <memory>

// Needs m_edbView to exist already, because its signal is connected here.
void EdbEditorPreview::initSaving()
{
    constexpr int MenuTimeMs = 3000;
    m_saveAsMenuTimer = new QTimer(this);
    m_saveAsMenuTimer->setSingleShot(true);
    m_saveAsMenuTimer->setInterval(MenuTimeMs);
    connect(m_saveAsMenuTimer, &QTimer::timeout, this, &EdbEditorPreview::onCloseSaveAsWidgetTimeOut);

    constexpr int KeepMs = 5000; // boards are large
    constexpr int BytesPerMs = 1000; // at most, as long as somebody draws
    m_keepsSoon.setSingleShot(true);
    m_keepsSoon.setInterval(KeepMs);
    // A running timer is not restarted, so steady drawing cannot put off the keeping for ever. The
    // wait grows with the last kept file: 20,000,000 bytes give 20,000 ms, while a small or
    // missing file gives the 5000 ms minimum.
    connect(m_edbView, &KvoXPainter::dataModified, this, [this] {
        if (!m_keepsSoon.isActive())
            m_keepsSoon.start(int(qMax<qint64>(KeepMs, QFileInfo(m_undecidedBoard).size() / BytesPerMs)));
    });
    // The board may have been saved while the timer ran, so it is asked again whether anything is
    // left to keep.
    connect(&m_keepsSoon, &QTimer::timeout, this, [this] {
        if (leavingBoard().isModified)
            keepUndecided();
    });

    m_saveToCloudWidget = new SaveToCloudDiskWidget(this);
    connect(m_saveToCloudWidget, &SaveToCloudDiskWidget::saveToCloudDiskSucess, this,
        [this](quint64 fileId, const QString &name) {
            // The name from the widget gets the suffix of the former name: "a.edb" saved as "b"
            // becomes "b.edb". This happens before onSaveToCloudDiskSucess(), so that the new name
            // is in place by then.
            if (m_upload->target != BoardUpload::OtherFile) // which keeps its name
                m_upload->name = name + QLatin1Char('.') + QFileInfo(m_upload->name).suffix();
            onSaveToCloudDiskSucess(fileId);
        });
    connect(m_saveToCloudWidget, &SaveToCloudDiskWidget::saveToCloudDiskFailed, this,
        &EdbEditorPreview::onSaveToCloudDiskFailed);
}

void EdbEditorPreview::EditSaveSlot()
{
    if (HomeworkRecordBar::anyInstanceShowing()) {
        HomeworkRecordBar::toastTip(this, HomeworkRecording::EndRecordingFirst);
        return;
    }
    // The same button has two uses: the first press only turns editing on, and a press while
    // editing saves.
    if (!m_isEditing) {
        setEditing(true);
        return;
    }

    // This returns before the file is written, so the use counted below is the press of the button
    // and not a successful save. Boards without a file id are not counted.
    saveBoard(0);
    if (m_fileId == 0)
        return;
    QMap<QString, QVariant> values = originOf(m_fileKey);
    if (m_fileKey.sourceKind == FileKey::OwnDisk)
        values.insert(QStringLiteral("channel_source"), QStringLiteral("我的云盘"));
    trackUse(QStringLiteral("编辑保存"), values);
}

void EdbEditorPreview::saveBoard(int imageMode)
{
    switch (saveTarget()) {
    case SaveTarget::LocalFile:
        saveLocalBoardFile(imageMode);
        break;
    case SaveTarget::Homework:
        saveToLocal(imageMode, true, [this] { saveEnded(true); });
        break;
    case SaveTarget::CloudFile:
        saveToLocal(imageMode, true, [this] {
            if (m_upload)
                saveEnded(true); // the cloud gets it when the user leaves
            else
                uploadLastSave(BoardUpload::Unseen);
        });
        break;
    case SaveTarget::Dialog:
        saveToCloud(imageMode, false);
        break;
    }
}

SaveTarget EdbEditorPreview::saveTarget() const
{
    return saveTargetOf(m_fileKey, m_fileId, canSaveInPlace());
}

// True if the board itself allows it, or if the file belongs to a class whose owner is the current
// user. A class that cannot be found counts as not owned.
bool EdbEditorPreview::canSaveInPlace() const
{
    if (m_edbView->inPlaceSaveFlag())
        return true;
    if (!m_fileKey.isClassFile)
        return false;
    const auto course
        = KvoEngine::ContactsEngine::instance()->clusterInfo(KvoEngine::ClusterID(m_fileKey.courseId));
    return course && course->ownerUID == KvoEngine::CoreEngine::instance()->userId();
}

// --- Writing. It takes as long as it takes, on another thread, one file after the other.

void EdbEditorPreview::writeBoard(
    const QString &path, const BoardFileType &type, const std::function<void(int revision)> &then)
{
    // The callback may run after the caller has returned, so everything is captured by value; path
    // and type are references to objects that may be gone by then.
    m_edbView->onceImagesCame([=] {
        const auto board = std::make_shared<const BoardSnapshot>(m_edbView->snapshot());
        const int revision = m_edbView->revision(); // behind a text that the snapshot has ended
        // The worker gets a shared, constant snapshot and copies, so the user can go on drawing
        // while it writes. An empty path fails without calling the writer at all.
        const QFuture<bool> writing = QtConcurrent::run(
            m_writer.get(), [=, write = type.write] { return !path.isEmpty() && write(*board, path); });
        // Success leaves the call of saveEnded() to `then`, because an upload may still follow.
        // Failure ends the save here, before the message shows, and `then` is not called.
        const auto onEnd = [=, failureId = type.failureId](bool isWritten) {
            if (isWritten) {
                then(revision);
                return;
            }
            qWarning() << "fail to save" << qPrintable(type.suffix.mid(1)) << path;
            saveEnded(false);
            showInformation(path.isEmpty() ? "ID_SAVEFILEFAILED" : failureId);
        };
        KvoFuture::observe(writing).subscribe(this, onEnd, [] {});
    });
}

// The board is saved as it was then.
void EdbEditorPreview::takeOffMark(int revision)
{
    // If revision 7 was written and the user drew on to 8 meanwhile, the mark stays, since the
    // file lacks the last stroke.
    if (m_edbView->revision() == revision)
        m_edbView->setModified(false);
}

// Into the cache: also without the cloud the user can leave the board.
void EdbEditorPreview::saveToLocal(int imageMode, bool showTip, const std::function<void()> &then)
{
    // Counted before the buttons are updated and before the writing starts, which may have to wait
    // for images.
    ++m_saves;
    showButtons();
    m_fileName = BoardCache::fileNameOf(m_fileName);
    const QString path = m_cache->savedBoard(m_fileName);
    const QString copy = m_cache->ownUnsentBoard(m_fileId, withBase(m_fileName, m_base));
    qInfo() << "m_localSaveFile" << path << copy;

    BoardFileType type = BoardFileType::board(imageMode);
    // This runs on the writing thread, so it works on captured copies of the paths and not on
    // members that may change meanwhile.
    type.write = [copy, undecided = m_undecidedBoard, write = type.write](
                     const BoardSnapshot &board, const QString &path) {
        if (!write(board, path))
            return false;
        // A failed copy does not fail the save, because the board itself is written. The undecided
        // file then stays as the second copy; it is removed only once the new copy exists.
        if (!BoardCache::copy(path, copy))
            qWarning() << "fail to keep" << copy;
        else if (!undecided.isEmpty())
            QFile::remove(undecided); // else both are offered when the program ends now
        return true;
    };
    writeBoard(path, type, [=](int revision) {
        // The members change only after the file is complete, so a failed save leaves them
        // pointing at the previous one. `then` comes last because the upload it may start should
        // find the new paths.
        m_localSaveFile = path;
        m_localCachePath = copy;
        m_savedRevision = revision;
        m_hasUnuploadedChanges = true;
        m_isUndecided = false;
        takeOffMark(revision);
        if (showTip)
            showBalloonTip(trId("ID_SaveSuccessfully"));
        then();
    });
}

void EdbEditorPreview::saveLocalBoardFile(int imageMode, const std::function<void()> &then)
{
    ++m_saves; // also while the user is asked
    // The question may let other events run, and the editor can be destroyed during them. After
    // it, no member may be touched unless `self` still holds.
    const QPointer<EdbEditorPreview> self(this);
    const bool mayReplace = mayReplaceLocalFile(this, SavedFrom::Home, m_localFilePath, m_localVersion);
    if (self && mayReplace)
        saveBoardTo(m_localFilePath, imageMode, then);
    else if (self)
        saveEnded(false);
}

// Does not raise m_saves itself: callers do so first, as this ends in saveEnded() either way.
void EdbEditorPreview::saveBoardTo(const QString &path, int imageMode, const std::function<void()> &then)
{
    showButtons();
    // Carries the version from the writing thread, where it is read right after the write, to the
    // callback below.
    const auto version = std::make_shared<QString>(); // before another program goes on in it
    BoardFileType type = BoardFileType::board(imageMode);
    type.write = [version, write = type.write](const BoardSnapshot &board, const QString &path) {
        if (!write(board, path))
            return false;
        *version = localVersion(path);
        return true;
    };
    writeBoard(path, type, [=](int revision) {
        // `then` must run before the comparison. After saving "a" as "b" it sets m_localFilePath
        // to "b", so the paths match and the version and the mark are updated; the other way round
        // the new file would keep the version of the old one.
        if (then)
            then();
        if (path == m_localFilePath) {
            m_localVersion = *version;
            takeOffMark(revision);
        }
        showBalloonTip(trId("ID_SaveSuccessfully"));
        saveEnded(true);
    });
}

// --- Under another name

void EdbEditorPreview::EditSaveAsSlot()
{
    // A second press replaces an open menu instead of leaving two.
    closeSaveAsMenu();
    m_saveAsMenu = new KvoMenu(KvoMenu::Light);
    m_saveAsMenu->setItemMargins({16, 0, 16, 0});
    m_saveAsMenu->addAction(trId("ID_SaveAs"), this, &EdbEditorPreview::onSaveAs);
    connect(m_saveAsMenu, &KvoMenu::signalLeaveEvent, this, &EdbEditorPreview::closeSaveAsMenu);
    // The menu closes after 3 seconds unless the pointer enters it; from then on leaving it closes
    // it.
    connect(m_saveAsMenu, &KvoMenu::signalEnterEvent, m_saveAsMenuTimer, &QTimer::stop);

    QWidget *menu = m_saveAsMenu->carpace(this);
    menu->adjustSize();
    const QPoint button = m_EditSaveAsBtn->mapTo(this, m_EditSaveAsBtn->rect().center());
    // Centred above the button. With the button's centre at (400, 700), a menu of 120 x 40 and a
    // bar 60 high, it goes to (340, 635). The sizes are valid only after adjustSize().
    menu->move(button.x() - menu->width() / 2, button.y() - m_bottomBar->height() / 2 - menu->height() + 5);
    menu->show();
    menu->raise();
    m_saveAsMenuTimer->start();
}

void EdbEditorPreview::onCloseSaveAsWidgetTimeOut()
{
    // While the pointer rests on the button the menu gets another full interval.
    if (m_EditSaveAsBtn->underMouse())
        m_saveAsMenuTimer->start();
    else
        closeSaveAsMenu();
}

void EdbEditorPreview::closeSaveAsMenu()
{
    m_saveAsMenuTimer->stop();
    const QPointer<KvoMenu> menu = std::exchange(m_saveAsMenu, nullptr); // hiding it leads here again
    if (!menu)
        return;
    menu->hide();
    // Deleted later, not at once, because the menu's own signals and its action lead here and it
    // may still be running.
    menu->deleteLater();
}

void EdbEditorPreview::onSaveAs()
{
    closeSaveAsMenu();
    if (m_fileKind == FileKey::LocalBoard)
        saveAsLocalFile(0);
    else
        saveToCloud(0, true);
}

void EdbEditorPreview::saveAsLocalFile(int imageMode)
{
    const QString suggested = KvoUtils::handleSameFileName(m_localFilePath, false);
    const QString ending = QFileInfo(m_localFilePath).suffix();
    // A number behind the last dot is taken for part of the name: "Lesson 1.2" has no file type,
    // so the filter gets an empty suffix instead of "2".
    const QString suffix = KvoUtils::isNumber(ending) ? QString() : ending;
    auto *dialog = new QFileDialog(this, trId("ID_SaveFile"), suggested, saveFilterFor(suffix));
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->setAcceptMode(QFileDialog::AcceptSave);
    dialog->selectFile(suggested);
    // The dialog is opened without blocking and deletes itself when closed. Cancelling sends no
    // fileSelected, so m_saves is raised only here, once there is a file to write.
    connect(dialog, &QFileDialog::fileSelected, this, [this, imageMode](const QString &path) {
        qInfo() << "EdbEditorPreview saveAsLocalFile" << path;
        if (path.isEmpty())
            return;
        ++m_saves;
        saveBoardTo(path, imageMode, [this, path] { // the user goes on in that one
            m_localFilePath = path;
            showName(QFileInfo(path).fileName());
            setWindowFilePath(path);
        });
    });
    dialog->open();
}

void EdbEditorPreview::showInformation(const char *textId)
{
    ThemeMessageBox<0>::information(
        this, KvoUtils::getMessageBoxTitle(QMessageBox::Information), trId(textId));
}
