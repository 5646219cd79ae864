// Which member may save the text, and where it goes.

#include "codeeditorwidget.h"

#include "codeEditor/codeeditorcontrolform.h"
#include "codeEditor/fileconversion.h"
#include "common/filetypes.h"
#include "common/folderfile.h"
#include "common/recentopen.h"
#include "common/replacedfile.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "coursewarefiledetail/filedetail.h"

#include <KvoBase/kvosettings.h>
#include <KvoBase/webproxyerror.h>
#include <KvoBase/wholefile.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/savefiledialog.h>
#include <KvoWidgets/textwebview.h>
#include <LinkEngine/model.h>

#include <QScreen>
#include <QTemporaryDir>

#include <memory>

namespace {

constexpr int ShortMs = 3000;
constexpr int LongMs = 5000;

// Tablets have no room for a dialog in the middle: it opens under the hand, within the screen.
void placeAtCursor(QDialog *dialog, const QRect &screen)
{
    // The dialog is centred on the cursor, then pushed back inside. On a screen from 0 to 1279, a
    // dialog 400 wide with the cursor at 1250 would begin at 1050 and end at 1450, so it moves to
    // 1279 - 400 - 20 = 859.
    constexpr int Gap = 20;
    const QSize size = dialog->sizeHint();
    QPoint place = QCursor::pos() - QPoint(size.width() / 2, size.height() / 2);
    if (place.x() < screen.left())
        place.setX(screen.left() + Gap);
    else if (place.x() + size.width() > screen.right())
        place.setX(screen.right() - size.width() - Gap);
    // The lower edge is stricter: the dialog moves as soon as it comes within one gap of it, and
    // then ends two gaps above.
    if (place.y() < screen.top())
        place.setY(screen.top() + Gap);
    else if (place.y() + size.height() > screen.bottom() - Gap)
        place.setY(screen.bottom() - size.height() - 2 * Gap);
    dialog->move(place);
}

} // namespace

// Worked out anew at each call, from the member's role and whose file it is. A file that can't be
// written takes the right from everybody, but isOthers stays as it was, so that callers can still
// tell the reasons apart.
CodeFile::SaveRight CodeEditorWidget::saveRight() const
{
    CodeFile::SaveRight right
        = m_work->file.saveRight(KvoEngine::CoreEngine::instance()->userId(), isPrivileged(), isMyOpen());
    right.maySave &= m_work->file.isWritable;
    return right;
}

// A new file needs more than the right to save: it must also be marked as made. For a file of the
// cloud the right is enough.
bool CodeEditorWidget::isMine() const
{
    return saveRight().maySave && (m_work->file.isMade || !m_work->file.isNewFile);
}

void CodeEditorWidget::initSaveButton()
{
    const CodeFile::SaveRight right = saveRight();
    m_controlForm->setSaveButtonVisible(right.maySave);
    m_controlForm->fitLanguage();
    // Being read-only comes first, as it holds for the owner too. Who lacks the right for another
    // reason gets no message here, but from tellWhoMaySave.
    if (!m_work->file.isWritable)
        m_controlForm->displayMessage(EditorControlBar::Normal, trId("ID_codeeditor_OnlyReadable"));
    else if (right.isOthers)
        m_controlForm->displayMessage(EditorControlBar::Normal, trId("ID_codeeditor_NotYourFilecannotSave"));
}

// To who doesn't read it all the time.
void CodeEditorWidget::tellWhoMaySave()
{
    const CodeFile::SaveRight right = saveRight();
    if (!right.maySave && !right.isOthers && m_work->file.isWritable)
        showNotSaved(trId("ID_codeeditor_NotYourFilecannotSave"));
}

void CodeEditorWidget::withText(const std::function<void(const QString &text)> &handler)
{
    m_work->withText(this, handler);
}

void CodeEditorWidget::saveFileContent(SaveReason reason)
{
    if (!m_webView->hasText()) // the file has one, which would go
        return;
    withText([this, reason](const QString &text) { save(text, reason); });
}

// All saves pass here. The reason matters only to saveEditedFile; new files go their way without
// it.
void CodeEditorWidget::save(const QString &text, SaveReason reason)
{
    // The text on its way is also the lock: one save at a time, from here until endSave. Each path
    // below, failed or cancelled, has to reach endSave, or this window could not save again.
    if (m_textOnItsWay)
        return;
    if (m_work->file.isUnchanged(text)) {
        m_controlForm->displayMessage(
            EditorControlBar::Success, trId("ID_codeeditor_NoChangesNeedToBeSaved"), LongMs);
        // Nothing is left to wait for, so a window that was to close after saving may do so.
        closeIfAsked();
        return;
    }
    m_controlForm->displayMessage(EditorControlBar::Normal, {}); // of an earlier save
    m_textOnItsWay = text; // dialogs serve other events
    // A file of the cloud is replaced there. A new one asks for a place the first time, and
    // afterwards goes to the local path that worked.
    if (!m_work->file.isNewFile)
        saveEditedFile(text, reason);
    else if (m_work->file.localSavePath.isEmpty())
        saveNewFile();
    else
        saveInPlace(text);
}

// Comes before closeIfAsked on each path. A failure drops what was waiting for the save, so the
// window stays open with its unsaved text.
void CodeEditorWidget::endSave(bool isSaved)
{
    m_textOnItsWay.reset();
    m_controlForm->setSaveButtonStatus(true);
    if (!isSaved)
        m_onceSaved = nullptr;
}

// --- New files

void CodeEditorWidget::saveInPlace(const QString &text)
{
    // The question may run an event loop in which this window is deleted. No member may be touched
    // after it without the guard.
    const QPointer<CodeEditorWidget> guard(this);
    const bool mayReplace = mayReplaceLocalFile(
        this, SavedFrom::Class, m_work->file.localSavePath, m_work->file.localSaveVersion);
    // A refusal isn't a cancel: the member is asked for another place, and the save goes on under
    // the same lock.
    if (guard && mayReplace)
        saveToFolder(m_work->file.localSavePath, text);
    else if (guard)
        saveNewFile();
}

void CodeEditorWidget::saveNewFile()
{
    // The dialog is a child of this window and dies with it, even during exec. The pointer is then
    // null, which is the sign that this object is gone too.
    const QPointer<SaveFileDialog> dialog = new SaveFileDialog(this, 1);
    dialog->setOriginalFileName(ownFileName());
    dialog->setCloudFolder(m_work->file.onCloudDisk.folderId, m_work->file.onCloudDisk.folder);
    const QPointer<Model> model = Model::getInstance();
    if (model && model->isTabletClass())
        placeAtCursor(dialog, parentWidget()->screen()->geometry());
    m_isAskedToSave = true;
    const bool isAccepted = dialog->exec() == QDialog::Accepted;
    if (!dialog)
        return; // gone with this window
    m_isAskedToSave = false;
    dialog->deleteLater();
    if (!isAccepted) {
        endSave(false);
        return;
    }
    // Others may have written on while the box was open.
    const bool isLocal = dialog->saveType() == SaveFileDialog::Local;
    // Everything is read from the dialog now, and captured by value: it is deleted later, perhaps
    // before the page has told its text.
    const QString path = isLocal ? dialog->getLocalSavePath() : QString();
    const CodeFile::CloudPlace place{
        dialog->getSaveFileName(), dialog->getCloudDiskSaveFolderId(), dialog->cloudFolder()};
    withText([=](const QString &text) {
        m_textOnItsWay = text;
        if (isLocal)
            saveToFolder(path, text);
        else
            saveToCloudDisk(place, text);
    });
}

// Only a place where that went well is taken again without a question.
void CodeEditorWidget::saveToFolder(QString path, const QString &text)
{
    // The path is a copy because the argument may be this very member, which is emptied here. If
    // the write fails, the member stays empty and the next save asks again.
    m_work->file.localSavePath.clear();
    m_controlForm->setSaveButtonStatus(false);
    FolderFile::save(path, text.toUtf8(), this, [this, path, text](const FolderFile &file) {
        endSave(file.isSaved());
        if (!file.closedFolder.isEmpty()) {
            showInformation(file.closedFolder);
            return;
        }
        // The choice is remembered for later dialogs even if the write failed. localSavePath is
        // set only after success.
        KvoSettings::instance()->setSaveAsFilesPath(path);
        if (!file.isSaved()) {
            showNotSaved(file.error);
            return;
        }
        m_work->file.localSavePath = path;
        // Kept with the path, for saveInPlace to hand over when it asks whether the file may be
        // replaced.
        m_work->file.localSaveVersion = file.version;
        onSaved(text);
    });
}

void CodeEditorWidget::saveToCloudDisk(const CodeFile::CloudPlace &place, const QString &text)
{
    CodeFile::CloudPlace &before = m_work->file.onCloudDisk;
    // The disk may have stored the file under another name than the chosen one. If "a.py" became
    // "a(1).py", either name in the same folder means that file, which is replaced instead of
    // getting a sibling.
    const bool isSameName = place.name == before.name || place.name == before.chosenName;
    if (before.userFileId != 0 && isSameName && place.folderId == before.folderId) {
        FileKey key;
        key.userFileId = before.userFileId;
        key.sourceKind = FileKey::OwnDisk;
        key.previewParams = QSharedPointer<FilePreviewParamPod>::create();
        key.previewParams->folderId = before.folderId;
        upload(text, key, before.name, before.base, [this, text](quint64 userFileId, const QString &name) {
            m_work->file.onCloudDisk.userFileId = userFileId;
            m_work->file.onCloudDisk.name = name;
            onSaved(text);
        });
        return;
    }
    const QString path = CodeFile::sendToCloudDisk(place.name, place.folderId, text);
    // The save ends here, as the upload itself is left to the client. An empty path means that
    // nothing was handed over.
    endSave(!path.isEmpty());
    if (path.isEmpty()) {
        showInformation(trId("ID_SAVEFAILED"));
        return;
    }
    // This also drops the id of an earlier file. Until onSavedToCloudDisk brings the new one,
    // another save to this place is sent as a new file.
    before = place;
    before.chosenName = place.name;
    before.base = baseOf(text.toUtf8());
    m_pathToCloudDisk = path;
    // Noted as sent, not as saved, since the upload has yet to arrive. It is kept before the
    // window may close.
    m_work->file.sentText = text;
    m_work->keepNow();
    closeIfAsked();
}

void CodeEditorWidget::onSavedToCloudDisk(const QString &path, quint64 userFileId, const QString &name)
{
    // An answer to an earlier sending must not give its id to the file that was sent last.
    if (path != m_pathToCloudDisk)
        return;
    m_work->file.onCloudDisk.userFileId = userFileId;
    m_work->file.onCloudDisk.name = name; // that of its choice may have been taken
    m_work->keepNow();
}

// --- Files of the cloud

// Ends the save. onDone: under which id and name the text lies now.
bool CodeEditorWidget::upload(const QString &text, const FileKey &key, const QString &name,
    const BaseVersions &base, const std::function<void(quint64 userFileId, const QString &name)> &onDone)
{
    // The answer's handler shares the folder. Held only here, it would be removed on return, with
    // the file still to be uploaded.
    const auto folder = std::make_shared<QTemporaryDir>();
    const QString path = folder->filePath(KvoUtils::toPathEscaped(name));
    if (!WholeFile::writeUnsynced(path, text.toUtf8())) {
        endSave(false);
        showInformation(trId("ID_SAVEFAILED"));
        return false;
    }
    m_controlForm->setSaveButtonStatus(false);
    // The answer may come after the window has closed, hence the guard. It counts as saved only
    // with no network error and an errorNo of 1.
    const auto onAnswer
        = [guard = QPointer<CodeEditorWidget>(this), folder, onDone](int networkError, int errorNo,
              quint64 userFileId, const QString &name, const QString &errorString) {
              if (!guard)
                  return;
              const bool isSaved = networkError == 0 && errorNo == 1;
              // Before onDone, which leads to onSaved and may close the window.
              guard->endSave(isSaved);
              if (isSaved) {
                  onDone(userFileId, name);
                  return;
              }
              const QString known = WebProxyError::convertEditTextOnlineError(networkError, errorNo);
              // saveEditedFile started the progress without waiting for the answer, so a failure
              // has to take it back.
              guard->m_conversion->stop();
              guard->showConversion(false);
              guard->showNotSaved(known.isEmpty() ? errorString : known);
          };
    replaceInCloud(key, base, name, path, onAnswer, SavedFrom::Class);
    return true;
}

void CodeEditorWidget::saveEditedFile(const QString &text, SaveReason reason)
{
    FileKey key = m_work->file.key;
    key.userFileId = m_work->file.userFileId; // a window that came from the class has no key
    const auto onDone
        = [this, text](quint64 userFileId, const QString &name) { onUploaded(text, userFileId, name); };
    if (!upload(text, key, m_ownCopy.isEmpty() ? filename() : m_ownCopy, m_work->file.base, onDone))
        return;
    // Set anew by each upload that starts, so a plain save also cancels the preview wished for by
    // an earlier one.
    m_previewsConverted = reason == PreviewButton;
    const QByteArray version = contentVersion(text.toUtf8());
    const bool isOwner = m_work->file.belongsTo(KvoEngine::CoreEngine::instance()->userId());
    // With version A saved and B on its way, the class keeps "A,B": either may turn out to be the
    // stored one. Sending B again adds nothing, as the list already ends with it.
    if (isOwner && !m_savedVersion.isEmpty() && !m_savedVersion.endsWith(version)) {
        m_savedVersion += ',' + version;
        m_webView->reportState(); // this program may end before the answer
    }
    const bool isHtml = FileTypes::isHtml(filename());
    if (isHtml)
        m_conversion->startConvertProgress();
    else
        m_conversion->stop();
    showConversion(isHtml);
}

void CodeEditorWidget::onUploaded(const QString &text, quint64 userFileId, const QString &name)
{
    m_work->goOnIn(userFileId);
    const bool isOwner = m_work->file.belongsTo(KvoEngine::CoreEngine::instance()->userId());
    if (isOwner) { // another member has got a copy
        // The answer settles it: "A,B" becomes "B".
        m_savedVersion = contentVersion(text.toUtf8());
        setFilename(name);
        m_webView->reportState(); // the others read the name above theirs
    } else if (name != filename()) {
        // Later saves upload under this name, and onSaved reads it to tell the member where the
        // text went. So it is set before that call.
        m_ownCopy = name;
    }
    onSaved(text);
    m_conversion->follow(m_work->file.key, userFileId);

    FileKey key = m_work->file.key;
    if (key.sourceKind == 0)
        key.sourceKind = FileKey::OwnDisk;
    key.userFileId = userFileId;
    key.isClassFile = false;
    reportRecentOpen(key);
}

void CodeEditorWidget::onSaved(const QString &text)
{
    // This is the text that was sent, not what the page shows by now. What was written during the
    // save still counts as unsaved.
    m_work->file.savedText = text;
    m_work->keepNow();
    // Measured in whole KB of UTF-8, not in characters: 1000 characters of three bytes are 3000
    // bytes, which count as 2. The text is saved in any case; only the message differs.
    if (text.toUtf8().size() / 1024 > LargestPlainText)
        m_controlForm->displayMessage(EditorControlBar::Error, trId("ID_codeeditor_SavedTooLarge"));
    else if (m_ownCopy.isEmpty())
        m_controlForm->displayMessage(
            EditorControlBar::Success, trId("ID_documenteditor_SaveSuccess"), ShortMs);
    else
        m_controlForm->displayMessage(
            EditorControlBar::Success, trId("ID_codeeditor_SavedAs").arg(m_ownCopy), LongMs);
    closeIfAsked();
}

void CodeEditorWidget::showNotSaved(const QString &reason)
{
    m_controlForm->displayMessage(EditorControlBar::Error, reason, LongMs);
}

void CodeEditorWidget::showInformation(const QString &text)
{
    ThemeMessageBox<0>::information(this, KvoUtils::getMessageBoxTitle(QMessageBox::Information), text);
}
