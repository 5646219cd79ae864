/*
 * Saves a game shared with the class to the cloud disk or a local folder, and settles unsaved
 * changes before something else goes on. save() replaces the known cloud file or lets saveNew()
 * ask for a place, and the result ends in onSaved() or fail(). settle() takes a function to run
 * once the changes are saved or given up. If a save has to finish first, the function waits in
 * m_onceSaved; settleIfAsked() hands it back to settle() after success, and fail() drops it.
 */
#include "WebShare/sharedgamesaver.h"

#include "common/folderfile.h"
#include "common/recentopen.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "common/unsavedwork.h"
#include "WebShare/websharewidget/websharewidget.h"

#include <KvoBase/wholefile.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/savefiledialog.h>
#include <KvoWidgets/savetoclouddiskwidget.h>
#include <LinkEngine/model.h>

#include <QDebug>
#include <QJsonDocument>
#include <QJsonObject>
#include <QPushButton>
#include <QScreen>

#include <utility>

namespace {

const QString Suffix = QStringLiteral(".egame");
const QString Note = QStringLiteral("the class's game"); // there is one at a time
const QString NameKey = QStringLiteral("name");

} // namespace

SharedGameSaver::SharedGameSaver(WebShareWidget *window, QPushButton *button, const FileKey &key)
    : GameSaver(window, button, key, SavedFrom::Class)
    , m_window(window)
    , m_userFileId(key.userFileId)
    , m_saveToCloudWidget(new SaveToCloudDiskWidget(window))
{
    m_saveToCloudWidget->setOrigin({{}, {}, SavedFrom::Class});
    connect(
        m_saveToCloudWidget, &SaveToCloudDiskWidget::saveToCloudDiskFailed, this, [this] { endSave(false); });
    connect(m_saveToCloudWidget, &SaveToCloudDiskWidget::saveToCloudDiskSucess, this,
        [this](quint64 fileId, const QString &name) {
            setUserFileId(fileId);
            emit renamed(name + Suffix);
            endSave(true);
        });
}

void SharedGameSaver::noteFile()
{
    QJsonObject note = fileNote();
    // The name goes into the note so that resume() can tell whose note it is.
    note.insert(NameKey, m_window->filename());
    WholeFile::writeUnsynced(
        UnsavedWork::files().path(Note, QStringLiteral("file")), QJsonDocument(note).toJson());
}

// The class knows only its name and state.
void SharedGameSaver::resume(const QUrl &state)
{
    const QJsonObject note = QJsonDocument::fromJson(UnsavedWork::files().read(Note)).object();
    // A note that is missing, unreadable or made for a game of another name counts as empty.
    GameSaver::resume(state, note.value(NameKey) == m_window->filename() ? note : QJsonObject());
}

void SharedGameSaver::save()
{
    qInfo() << "onSaveBtnClicked";
    // A click during a running save is ignored, so two saves never overlap.
    if (isSaving())
        return;
    if (m_userFileId != 0)
        upload(m_userFileId, m_window->filename());
    else
        saveNew();
}

void SharedGameSaver::setUserFileId(quint64 id)
{
    GameSaver::setUserFileId(id);
    m_userFileId = id;
}

void SharedGameSaver::endSave(bool success, bool isRefused)
{
    // This save still ends in fail(); only the next one goes through the dialog.
    if (isRefused)
        m_userFileId = 0; // it has gone, or is another's: the next save makes a new file
    if (!success) {
        fail(trId("ID_SAVEFAILED"));
        return;
    }
    onSaved();
    reportOpened();
}

void SharedGameSaver::onSaved()
{
    // The base's method is named outright: the one of this class calls onSaved(), so a plain call
    // would never end.
    GameSaver::endSave(true);
    m_window->showBalloonTip(trId("ID_SaveSuccessfully"));
}

void SharedGameSaver::fail(const QString &text)
{
    // What waited for the save, such as closing, must not happen after a failure, or the changes
    // would be lost.
    m_onceSaved = nullptr;
    GameSaver::endSave(false);
    if (!text.isEmpty())
        m_window->showBalloonTip(text);
}

// --- A new file

void SharedGameSaver::saveNew()
{
    // The content is fixed before the dialog opens, so moves made while it is open aren't in the
    // file.
    const QByteArray game = beginSave(m_window->filename());
    // The dialog's event loop can destroy the window and this object, which the two pointers show
    // by turning null.
    const QPointer<SharedGameSaver> guard(this);
    const QPointer<SaveFileDialog> dialog = new SaveFileDialog(m_window, 1);
    dialog->setOriginalFileName(
        m_window->filename().endsWith(Suffix) ? m_window->filename() : m_window->filename() + Suffix);
    if (Model::getInstance() && Model::getInstance()->isTabletClass())
        moveToPointer(dialog);
    m_isAsking = true;
    const bool isAccepted = dialog->exec() == QDialog::Accepted;
    if (!guard || !dialog)
        return; // the class has closed the window meanwhile
    m_isAsking = false;
    dialog->deleteLater();
    if (!isAccepted) {
        // Cancelling also has to end the save that beginSave() opened. The empty text shows no
        // balloon.
        fail(QString());
        return;
    }
    if (dialog->saveType() == SaveFileDialog::Local) {
        saveEgameToLocal(dialog->getLocalSavePath(), game);
        return;
    }

    // A member, because the file must still be there for the upload after this method has
    // returned.
    m_folder = std::make_unique<QTemporaryDir>();
    const QString path = m_folder->filePath(dialog->getSaveFileName());
    if (!WholeFile::writeUnsynced(path, game)) {
        fail(trId("ID_SAVEFAILED"));
        return;
    }
    m_saveToCloudWidget->show();
    m_saveToCloudWidget->raise();
    m_saveToCloudWidget->addUploadItem(path, dialog->getCloudDiskSaveFolderId(),
        QSharedPointer<CloudUploadPathPrefixPod>::create(QStringLiteral("00")), true);
}

// Where the hand is, on a large screen, and wholly on it.
void SharedGameSaver::moveToPointer(QWidget *dialog) const
{
    dialog->adjustSize();
    constexpr int Margin = 20;
    const QRect screen = m_window->screen()->availableGeometry();
    // On a screen down to 1079, a dialog 300 high with the pointer at 1060 gets its top at 911,
    // which is then limited to 739.
    const QPoint corner = QCursor::pos() - dialog->rect().center();
    int left = screen.left() + Margin;
    // Inside a parent the dialog also stays 10 pixels to the right of where the valid area begins.
    if (const QWidget *room = m_window->parentWidget())
        left = qMax(left, room->mapToGlobal(m_window->validArea().topLeft()).x() + 10);
    dialog->move(qMax(left, qMin(corner.x(), screen.right() - Margin - dialog->width())),
        qMax(screen.top() + Margin, qMin(corner.y(), screen.bottom() - 2 * Margin - dialog->height())));
}

void SharedGameSaver::saveEgameToLocal(const QString &path, const QByteArray &game)
{
    FolderFile::save(path, game, this, [this](const FolderFile &file) {
        if (file.isSaved()) {
            // There is no cloud file to report here, so the waiting function is taken up directly
            // and not after reportOpened().
            onSaved();
            settleIfAsked();
            return;
        }
        // Comes before the box, whose event loop may outlast this object.
        fail(file.error);
        if (!file.closedFolder.isEmpty())
            ThemeMessageBox<0>::information(
                m_window, KvoUtils::getMessageBoxTitle(QMessageBox::Information), file.closedFolder);
    });
}

void SharedGameSaver::reportOpened()
{
    // A fresh key names the user's own disk, where the saved file lies, wherever the shared game
    // came from.
    FileKey key;
    key.userFileId = m_userFileId;
    key.sourceKind = FileKey::OwnDisk;
    key.previewParams = QSharedPointer<FilePreviewParamPod>::create();
    key.previewParams->referenceSourceKind = FileKey::OwnDisk;
    reportRecentOpen(key, 0, this, [this] { settleIfAsked(); });
}

// --- Closing

void SharedGameSaver::settleIfAsked()
{
    // Emptied before the call, because settle() may store a function again.
    if (const std::function<void()> then = std::exchange(m_onceSaved, nullptr))
        settle(then); // asks again when the game has gone on
}

void SharedGameSaver::settle(const std::function<void()> &then)
{
    if (m_isAsking)
        return; // the answer decides
    // A running save is waited for before anything is asked, since it may leave nothing unsaved.
    if (isSaving()) {
        m_onceSaved = then;
        return;
    }
    if (!isChanged()) {
        then();
        return;
    }
    const QPointer<SharedGameSaver> guard(this);
    m_isAsking = true;
    const int answer
        = ThemeMessageBox<0>::create(m_window, KvoUtils::getMessageBoxTitle(QMessageBox::Information),
            trId("ID_Save_EgameContent"), QMessageBox::Yes | QMessageBox::No, QMessageBox::Yes)
              ->exec();
    if (!guard)
        return;
    m_isAsking = false;
    if (answer == QMessageBox::No) {
        giveUp();
        // Comes last, because the function may close the window and destroy this object.
        then();
    } else if (answer == QMessageBox::Yes) {
        // Stored before save(), which can fail at once and then has to drop it.
        m_onceSaved = then;
        save();
    }
}
