#include "edbeditorpreview.h"

#include "common/textid.h"
#include "common/thememessagebox.h"

#include <KvoPainter/kvoxpainter.h>

#include <QCloseEvent>

BoardLeaving::Board EdbEditorPreview::leavingBoard() const
{
    BoardLeaving::Board board;
    board.target = saveTargetOf(m_fileKey, m_fileId, canSaveInPlace());
    board.isOthers = m_fileKind == FileKey::SharedFile || m_fileKind == FileKey::HomeworkFile;
    board.mayEdit = m_hasEditPermission;
    board.isModified = m_isLoaded && m_edbView->isModified();
    board.hasUnuploadedChanges = m_hasUnuploadedChanges;
    board.wasRefused = m_saveWasRefused;
    return board;
}

BoardLeaving EdbEditorPreview::askHowToLeave(BoardLeaving::Way way)
{
    if (!BoardLeaving::asks(leavingBoard(), way))
        return BoardLeaving::decide(leavingBoard(), way, BoardLeaving::NotAsked);

    const QPointer<EdbEditorPreview> self(this);
    const auto button = ThemeMessageBox<1>::question(
        this, trId("ID_EdbEditorPreview_SaveFile"), trId("ID_IsSaveBoardContent"));
    if (!self) {
        BoardLeaving nothing;
        nothing.stays = true;
        return nothing;
    }
    const BoardLeaving::Answer answer = button == QMessageBox::Yes ? BoardLeaving::Yes
        : button == QMessageBox::No                                ? BoardLeaving::No
                                                                   : BoardLeaving::Dismissed;
    return BoardLeaving::decide(leavingBoard(), way, answer);
}

// False: nothing was saved, and the user knows.
bool EdbEditorPreview::saveToLeave(BoardLeaving::Save save)
{
    switch (save) {
    case BoardLeaving::Nothing:
        return true;
    case BoardLeaving::Here:
        return m_fileKind == FileKey::LocalBoard ? saveLocalBoardFile(0) : saveToLocal(0, true);
    case BoardLeaving::AskForPlace:
        return saveToCloud(0, false);
    case BoardLeaving::InPlace:
        if (!saveToLocal(0, false))
            return false;
        break;
    case BoardLeaving::LastSave:
        break;
    }

    if (m_fileKey.sourceKind == FileKey::OrganisationDisk)
        uploadEditedOrgFile(m_editTaskId, m_fileId, m_fileKey.courseId, lastSave());
    else
        uploadEditedFile(m_editTaskId, m_fileId, m_fileKey.courseId, lastSave());
    return true;
}

QString EdbEditorPreview::lastSave() const
{
    return m_localSaveFile.isEmpty() ? m_localCachePath : m_localSaveFile;
}

void EdbEditorPreview::returnBtnSlot()
{
    const QPointer<EdbEditorPreview> self(this);
    const BoardLeaving leaving = askHowToLeave(BoardLeaving::Cancel);
    if (leaving.stays || !saveToLeave(leaving.save) || !self)
        return;

    setEditing(false);
    if (leaving.goesBack)
        loadLastSave();
}

void EdbEditorPreview::loadLastSave()
{
    if (m_fileKind == FileKey::LocalBoard)
        openLocalEdb(m_localFilePath);
    else if (m_hasUnuploadedChanges && !lastSave().isEmpty())
        m_edbView->loadEdbFile(lastSave());
    else
        openEdb(m_edbUrl, m_ownerUid, m_fileId);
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
}

bool EdbEditorPreview::mayCloseNow()
{
    if (m_isUploading) {
        m_closeAfterSave = true;
        startLoading({});
        return false;
    }

    const QPointer<EdbEditorPreview> self(this);
    const BoardLeaving leaving = askHowToLeave(BoardLeaving::Close);
    if (leaving.stays)
        return false;

    const bool hasToWait = leaving.save != BoardLeaving::Nothing && leaving.save != BoardLeaving::Here;
    m_closeAfterSave = hasToWait;
    if (hasToWait && leaving.save != BoardLeaving::AskForPlace)
        startLoading({});
    if (!saveToLeave(leaving.save) || !self) {
        if (self)
            saveEnded(false);
        return false;
    }
    if (leaving.notifiesHost)
        emit signalSaveHomeworkEdb(QString::number(m_fileKey.userFileId), m_localSaveFile, m_localCachePath);
    return !hasToWait;
}

void EdbEditorPreview::saveEnded(bool arrived)
{
    m_isUploading = false;
    m_saveWasRefused = !arrived;
    stopLoading();
    const bool closes = m_closeAfterSave && arrived;
    m_closeAfterSave = false;
    if (closes) // asks again when the board has changed since
        QMetaObject::invokeMethod(this, &QWidget::close, Qt::QueuedConnection);
}
