/*
 * Follows a web game's state by its address and writes it as JSON to the cloud disk or a local
 * folder. Each new address is compared with the saved one, which drives the button and the hint.
 * save() sets aside the state that goes into the file, and onSaved() makes that one the saved
 * state. A game with a cloud file id replaces its file, others go through the dialog. A wish to
 * close during an upload waits in m_closeAfterSave until reportOpened() has its reply.
 */
#include "WebShare/gamesaver.h"

#include "common/fileerrortext.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "WebShare/websharewidget/websharewidget.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/responsepod.h>
#include <KvoBase/wholefile.h>
#include <KvoUtils/cookiemanager.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/bubbletipswidget.h>
#include <KvoWidgets/savefiledialog.h>
#include <KvoWidgets/savetoclouddiskwidget.h>
#include <LinkEngine/model.h>
#include <WebRelayEngine/fileuploadmanager.h>

#include <QPushButton>
#include <QSaveFile>
#include <QScreen>
#include <QTemporaryDir>

#include <utility>

namespace {

const QString TipCookie = QStringLiteral("egame");
const QString Suffix = QStringLiteral(".egame");
constexpr QSize TipSize(207, 114);

} // namespace

GameSaver::GameSaver(WebShareWidget *window, QPushButton *button, const FileKey &key)
    : QObject(window)
    , m_window(window)
    , m_button(button)
    , m_key(key)
    , m_userFileId(key.userFileId)
    , m_upload(new SaveToCloudDiskWidget(window))
{
    // Both states are still empty and so equal, which leaves the button disabled at first.
    updateButton();
    connect(button, &QPushButton::clicked, this, &GameSaver::save);
    connect(m_upload, &SaveToCloudDiskWidget::saveToCloudDiskFailed, this,
        [this] { onFailed(trId("ID_SAVEFAILED")); });
    connect(m_upload, &SaveToCloudDiskWidget::saveToCloudDiskSucess, this,
        [this](quint64 fileId, const QString &name) {
            // From now on save() replaces this file instead of asking for a name again.
            m_userFileId = fileId;
            emit renamed(name + Suffix);
            onSaved();
            reportOpened();
        });
}

void GameSaver::onAddressChanged(const QUrl &url)
{
    m_state = url;
    // Until begin() the saved state moves along with the address, so loading never counts as a
    // change. Afterwards a step from level 1 to level 2 in the address makes the two differ.
    if (!m_hasBegun)
        m_savedState = url; // as the browser writes it, after all redirections
    updateButton();
    if (m_state != m_savedState)
        showTip();
}

void GameSaver::updateButton()
{
    // Off while a box is open or an upload runs, since a second save would overwrite
    // m_stateInFile.
    m_button->setEnabled(m_state != m_savedState && !m_isAsking && !m_isUploading);
}

// --- Saving

QByteArray GameSaver::toFile() const
{
    return KvoBaseUtils::jsonObjectToString(
        {{QStringLiteral("fileName"), m_window->filename()}, {QStringLiteral("fileImage"), m_image},
            {QStringLiteral("fileUrl"), m_state.toString()}})
        .toUtf8();
}

void GameSaver::save()
{
    // If level 3 is being saved and the player has reached level 4 when the reply comes, level 3
    // becomes the saved state and the button is enabled again.
    m_stateInFile = m_state;
    if (m_userFileId != 0)
        replace(toFile());
    else
        saveNew(toFile());
}

void GameSaver::saveNew(const QByteArray &game)
{
    // exec() runs an event loop in which the window, and this object with it, can be destroyed.
    // Both pointers are then null.
    const QPointer<GameSaver> guard(this);
    const QPointer<SaveFileDialog> dialog = new SaveFileDialog(m_window, 1);
    dialog->setOriginalFileName(
        m_window->filename().endsWith(Suffix) ? m_window->filename() : m_window->filename() + Suffix);
    if (Model::getInstance() && Model::getInstance()->isTabletClass())
        moveToPointer(dialog);
    m_isAsking = true;
    updateButton();
    const bool isAccepted = dialog->exec() == QDialog::Accepted;
    if (!guard || !dialog)
        return; // the class has closed the window meanwhile
    m_isAsking = false;
    // The deletion waits for the event loop, so the dialog's choices can still be read below.
    dialog->deleteLater();
    if (!isAccepted) {
        // Cancelling shows no text, but it enables the button again and drops a wish to close.
        onFailed(QString());
        return;
    }
    if (dialog->saveType() == SaveFileDialog::Local) {
        saveHere(dialog->getLocalSavePath(), game);
        return;
    }

    // A member, because the file must outlast this method while it is uploaded. The next new
    // upload replaces the folder, which deletes the old one.
    m_folder = std::make_unique<QTemporaryDir>();
    const QString path = m_folder->filePath(dialog->getSaveFileName());
    if (!WholeFile::write(path, game)) {
        onFailed(trId("ID_SAVEFAILED"));
        return;
    }
    m_isUploading = true;
    updateButton();
    m_upload->show();
    m_upload->raise();
    m_upload->addUploadItem(path, dialog->getCloudDiskSaveFolderId(),
        QSharedPointer<CloudUploadPathPrefixPod>::create(QStringLiteral("00")), true);
}

// Where the hand is, on a large screen, and wholly on it.
void GameSaver::moveToPointer(QWidget *dialog) const
{
    dialog->adjustSize();
    constexpr int Margin = 20;
    const QRect screen = m_window->screen()->availableGeometry();
    // On a screen from 0 to 1919, a dialog 400 wide with the pointer at 1900 gets its corner at
    // 1701, which is then limited to 1499.
    const QPoint corner = QCursor::pos() - dialog->rect().center();
    int left = screen.left() + Margin;
    if (const QWidget *room = m_window->parentWidget())
        left = qMax(left, room->mapToGlobal(m_window->validArea().topLeft()).x() + 10);
    // The lower limits are applied last, so a dialog too large for the screen keeps its left and
    // top edges visible.
    dialog->move(qMax(left, qMin(corner.x(), screen.right() - Margin - dialog->width())),
        qMax(screen.top() + Margin, qMin(corner.y(), screen.bottom() - 2 * Margin - dialog->height())));
}

void GameSaver::saveHere(const QString &path, const QByteArray &game)
{
    QString reason;
    if (!KvoUtils::folderIsWriteable(path, reason)) {
        // The state is put right before the box opens, because this object may not outlive the
        // box.
        onFailed(QString());
        ThemeMessageBox<0>::information(
            m_window, KvoUtils::getMessageBoxTitle(QMessageBox::Information), reason);
        return; // the window may be gone
    }
    // QSaveFile writes beside the target and replaces it only on commit, so a failed write leaves
    // an earlier file as it was.
    QSaveFile file(path);
    if (file.open(QIODevice::WriteOnly) && file.write(game) == game.size() && WholeFile::commit(file))
        onSaved();
    else
        onFailed(fileErrorText(file.error()));
}

void GameSaver::replace(const QByteArray &game)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(KvoUtils::toPathEscaped(m_window->filename()));
    if (!WholeFile::write(path, game)) {
        onFailed(trId("ID_SAVEFAILED"));
        return;
    }
    m_isUploading = true;
    updateButton();
    // The reply can come after the window has closed, so the callback holds only a guarded
    // pointer.
    const QPointer<GameSaver> guard(this);
    QString taskId;
    FileUploadManager::instance()->requestEditFileOnline(taskId, m_userFileId, 0, path, m_key.sourceKind, 0,
        0, [guard](const QString &, int networkError, int errorNo, const QString &) {
            if (!guard)
                return;
            if (networkError == 0 && errorNo == 1) {
                guard->onSaved();
                guard->reportOpened();
                return;
            }
            // After a network error the id stays, and the next save tries the same file again.
            // Only an answer from the server clears it.
            if (networkError == 0)
                guard->m_userFileId = 0; // it has gone, or is another's: the next save makes a new file
            guard->onFailed(trId("ID_SAVEFAILED"));
        });
}

// The game may have gone on meanwhile.
void GameSaver::onSaved()
{
    m_isUploading = false;
    // Takes the state that was written, not the present one, so moves made during the save still
    // count as unsaved.
    m_savedState = m_stateInFile;
    updateButton();
    m_window->showBalloonTip(trId("ID_SaveSuccessfully"));
}

void GameSaver::onFailed(const QString &text)
{
    m_isUploading = false;
    // A failed save cancels the closing, otherwise the unsaved state would be lost with the
    // window.
    m_closeAfterSave = false;
    updateButton();
    if (!text.isEmpty())
        m_window->showBalloonTip(text);
}

void GameSaver::reportOpened()
{
    KvoHttpManager::requestAddRecntOpen(
        false, m_userFileId, 1, 1, false, 0, 0, 0,
        [this](const QSharedPointer<ResponsePod> &response) {
            if (!response->isOk() || response->pareseErrorNo() != 1)
                qInfo() << "/api/user/addRecentOpen : error" << response->pareseErrorNo() << m_userFileId
                        << response->text();
            // The wish is cleared before requestClose() runs, as that may set it again. A failed
            // report doesn't hold up the closing.
            if (std::exchange(m_closeAfterSave, false))
                requestClose(); // asks again when the game has gone on
        },
        QSharedPointer<CommonPostParamPod>::create(0, this), 0);
}

// --- Closing

void GameSaver::requestClose()
{
    if (m_isAsking)
        return; // the answer decides
    // A running upload is waited for before anything is asked, since it may be saving just the
    // state that differs.
    if (m_isUploading) {
        m_closeAfterSave = true;
        return;
    }
    if (m_state == m_savedState) {
        emit mayClose();
        return;
    }
    const QPointer<GameSaver> guard(this);
    m_isAsking = true;
    const int answer
        = ThemeMessageBox<0>::create(m_window, KvoUtils::getMessageBoxTitle(QMessageBox::Information),
            trId("ID_Save_EgameContent"), QMessageBox::Yes | QMessageBox::No, QMessageBox::Yes)
              ->exec();
    if (!guard)
        return;
    m_isAsking = false;
    updateButton();
    if (answer == QMessageBox::No) {
        emit mayClose();
    } else if (answer == QMessageBox::Yes) {
        // Set before save(), which can fail at once and must then find the wish in order to drop
        // it.
        m_closeAfterSave = true;
        save();
    }
}

// --- Hint

void GameSaver::showTip()
{
    // The hint comes back with further changes until the user has clicked its button once; the
    // cookie remembers that.
    if (CookieManager::instance()->get(TipCookie) == QLatin1String("true"))
        return;
    if (!m_tip) {
        m_tip = new BubbleTipsWidget(false, m_window);
        m_tip->setFixedSize(TipSize);
        m_tip->setButtonText(trId("ID_Ok_d"));
        connect(m_tip, &BubbleTipsWidget::signalGotItClicked, this, [this] {
            CookieManager::instance()->set(TipCookie, QStringLiteral("true"));
            m_tip->deleteLater();
            // Cleared at once, so that placeTip() doesn't move a bubble that only waits for its
            // deletion.
            m_tip.clear();
        });
    }
    m_tip->show(trId("ID_SaveToCloudDiskForNextUse"),
        isButtonBelow() ? BubbleTipsWidget::PointsDown : BubbleTipsWidget::PointsUp);
    placeTip();
}

// In the electronic classroom the bar is at the window's lower edge.
bool GameSaver::isButtonBelow() const
{
    // The upper or lower half of the window decides on which side of the button the bubble has
    // room.
    return m_button->mapTo(m_window, QPoint()).y() > m_window->height() / 2;
}

// Its arrow points to the button.
void GameSaver::placeTip()
{
    if (!m_tip)
        return;
    const QRect button(m_button->mapTo(m_window, QPoint()), m_button->size());
    constexpr int ArrowFromRight = 28;
    // For a button centred at 300 and a bubble 207 wide the left edge is 121, which puts the point
    // 28 from the right edge at 300 again.
    m_tip->move(qMax(0, button.center().x() + ArrowFromRight - m_tip->width()),
        isButtonBelow() ? button.top() - m_tip->height() : button.bottom());
    m_tip->raise();
}
