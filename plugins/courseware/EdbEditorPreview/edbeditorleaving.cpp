/*
 * Leads the user out of a board, back to looking at it or out of the window, and asks about
 * unsaved drawings on the way. leavingBoard() gathers the state, BoardLeaving decides from it and
 * from the user's answer, and saveToLeave() carries out the save that results. Closing is refused
 * while a save is running or has to start first; m_closeAfterSave then lets saveEnded() close the
 * window again once m_saves has come down to zero. Meanwhile keepUndecided() writes a spare copy,
 * which goes again when the board is saved or given up.
 */
#include "edbeditorpreview.h"

#include "common/textid.h"
#include "common/thememessagebox.h"

#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/kvoxpainter.h>

#include <QCloseEvent>
#include <QtConcurrent>

// Read anew at each use, since the board may change while a question is open. With
// m_givenUpRevision at 7, a board at revision 7 counts as unmodified, and one at revision 8 as
// modified again.
BoardLeaving::Board EdbEditorPreview::leavingBoard() const
{
    BoardLeaving::Board board;
    board.target = saveTarget();
    board.isOthers = m_fileKey.kind == FileKey::SharedFile || m_fileKind == FileKey::HomeworkFile;
    board.mayEdit = m_hasEditPermission;
    // Also a user who may only look can choose another background.
    board.isModified = m_isLoaded && mayEditBoardFile(m_fileKey, rights()) && m_edbView->isModified()
        && m_edbView->revision() != m_givenUpRevision;
    board.hasUnuploadedChanges = m_hasUnuploadedChanges;
    board.isUndecided = m_isUndecided;
    return board;
}

BoardLeaving EdbEditorPreview::askHowToLeave(BoardLeaving::Way way)
{
    if (!BoardLeaving::asks(leavingBoard(), way)) {
        if (!leavingBoard().isModified) // else closing will ask
            removeLater(std::exchange(m_undecidedBoard, {}));
        return BoardLeaving::decide(leavingBoard(), way, BoardLeaving::NotAsked);
    }

    if (way == BoardLeaving::Close && leavingBoard().isModified)
        keepUndecided();
    setWindowState(windowState() & ~Qt::WindowMinimized); // its user sees which board it is
    // The message box runs an event loop in which this window can be deleted, so no member may be
    // touched before self has been checked.
    const QPointer<EdbEditorPreview> self(this);
    const auto button = ThemeMessageBox<1>::question(
        this, trId("ID_EdbEditorPreview_SaveFile"), trId("ID_IsSaveBoardContent"));
    if (!self) {
        // With stays set, the callers return at once and leave the members of the deleted window
        // alone.
        BoardLeaving nothing;
        nothing.stays = true;
        return nothing;
    }
    const BoardLeaving::Answer answer = button == QMessageBox::Yes ? BoardLeaving::Yes
        : button == QMessageBox::No                                ? BoardLeaving::No
                                                                   : BoardLeaving::Dismissed;
    if (answer == BoardLeaving::No) {
        removeLater(std::exchange(m_undecidedBoard, {}));
        m_keepsSoon.start(); // the user may go on drawing
    }
    return BoardLeaving::decide(leavingBoard(), way, answer);
}

// The program may end before the user has saved the board, or answered whether to.
void EdbEditorPreview::keepUndecided()
{
    // A snapshot taken now would come before the awaited images, so the copy is put off.
    if (m_edbView->isAwaitingImages()) {
        m_keepsSoon.start();
        return;
    }
    const QString path = m_cache->undecidedBoard(idInCache(), withBase(m_fileName, m_base));
    const QString former = std::exchange(m_undecidedBoard, path);
    // The snapshot is taken here, and the lambda works on copies without any member, so the user
    // can draw on while the file is written.
    const auto board = std::make_shared<const BoardSnapshot>(m_edbView->snapshot());
    QtConcurrent::run(m_writer.get(), [=] {
        // The former copy goes only after the new one is written, so a failed write still leaves
        // one. With equal paths the removal would delete the file just written.
        const bool isKept = !path.isEmpty() && board->saveBoardFile(path);
        if (isKept && !former.isEmpty() && former != path) // a new board that is a file now
            QFile::remove(former);
    });
}

void EdbEditorPreview::saveToLeave(BoardLeaving::Save save, const std::function<void()> &then)
{
    switch (save) {
    case BoardLeaving::Nothing:
        then();
        break;
    case BoardLeaving::Here:
        if (m_fileKind == FileKey::LocalBoard)
            saveLocalBoardFile(0, then);
        else
            saveToLocal(0, true, [=] {
                then();
                saveEnded(true);
            });
        break;
    case BoardLeaving::InPlace:
        // The save isn't ended here, unlike above, because it goes on as an upload.
        saveToLocal(0, false, [=] {
            uploadLastSave();
            then();
        });
        break;
    case BoardLeaving::LastSave:
        // Nothing is written first, so the save is counted here for saveEnded() to take off.
        ++m_saves;
        uploadLastSave();
        then();
        break;
    case BoardLeaving::AskForPlace:
        saveToCloud(0, false);
        then();
        break;
    }
}

QString EdbEditorPreview::lastSave() const
{
    return m_localSaveFile.isEmpty() ? m_localCachePath : m_localSaveFile;
}

void EdbEditorPreview::returnBtnSlot()
{
    const BoardLeaving leaving = askHowToLeave(BoardLeaving::Cancel);
    if (leaving.stays)
        return;

    startLoading({});
    // If the write fails this isn't run, and the board stays in editing.
    saveToLeave(leaving.save, [=] {
        stopLoading();
        setEditing(false);
        if (leaving.goesBack)
            loadLastSave();
    });
}

// A board that was saved here but not uploaded is read from the local copy, since the cloud lacks
// those changes.
void EdbEditorPreview::loadLastSave()
{
    if (m_fileKind == FileKey::LocalBoard) {
        openLocalEdb(m_localFilePath);
    } else if (m_hasUnuploadedChanges && !lastSave().isEmpty()) {
        beginLoading();
        m_edbView->loadEdbFile(lastSave());
    } else {
        openEdb(m_edbUrl, m_ownerUid, m_fileId);
    }
}

void EdbEditorPreview::closeBtnSlot()
{
    close();
}

// Also the system, the end of the program and the host's window ask by this.
void EdbEditorPreview::closeEvent(QCloseEvent *event)
{
    const QPointer<EdbEditorPreview> self(this);
    const bool mayClose = mayCloseNow();
    event->setAccepted(mayClose && self);
    if (event->isAccepted())
        m_keepsSoon.stop(); // it goes only once all others have been asked, too
}

// Often runs twice. When the user wants the changes saved, the first call starts the save and
// refuses; m_saves falls from 1 to 0, saveEnded() queues close(), and the second call finds
// nothing left to save and agrees.
bool EdbEditorPreview::mayCloseNow()
{
    if (m_saves > 0) {
        m_closeAfterSave = true;
        startLoading({});
        return false;
    }

    const BoardLeaving leaving = askHowToLeave(BoardLeaving::Close);
    if (leaving.stays)
        return false;
    if (leaving.save != BoardLeaving::Nothing) {
        // Has to stand before the save starts, since saveEnded() reads it to close the window.
        m_closeAfterSave = true;
        // Only the last save is uploaded. Marking the newer drawings as given up keeps the second
        // close from asking about them again.
        if (leaving.save == BoardLeaving::LastSave)
            m_givenUpRevision = m_edbView->revision();
        if (leaving.save != BoardLeaving::AskForPlace)
            startLoading({});
        saveToLeave(leaving.save, [] {});
        return false;
    }
    if (leaving.notifiesHost) {
        m_cache->leaveFolder(); // the host removes the files once it has them in the cloud
        emit signalSaveHomeworkEdb(QString::number(m_fileKey.userFileId), lastSave(), m_localCachePath);
    }
    return true;
}

void EdbEditorPreview::saveEnded(bool arrived)
{
    // A failed save withdraws the wish to close and lets the given-up changes count again.
    if (!arrived) {
        m_closeAfterSave = false;
        m_givenUpRevision = -1;
    }
    if (leavingBoard().isModified)
        keepUndecided(); // what the save has not brought away
    else
        removeLater(std::exchange(m_undecidedBoard, {}));
    // With two saves running, the first to end brings the count from 2 to 1 and leaves the spinner
    // and the pending close to the other.
    if (--m_saves > 0)
        return;

    if (m_upload && m_upload->target != BoardUpload::Source)
        removeLater(m_upload->path);
    m_upload.reset();
    stopLoading();
    showButtons();
    if (std::exchange(m_closeAfterSave, false)) // asks again when the board has changed since
        QMetaObject::invokeMethod(this, &QWidget::close, Qt::QueuedConnection);
}
