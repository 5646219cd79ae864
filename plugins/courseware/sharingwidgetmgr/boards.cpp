/*
 * Links the manager to the class's channels and clears drawing boards. Clearing takes two steps:
 * the getters list the boards and note in m_offeredBoards what each was showing, and the clear
 * methods later hand that note to the board, so that the clearing refers to what the user was
 * offered even if the board shows something else by then. Edits from a channel pass through a
 * listener per name to sharingInformSlot.
 */
#include "common/boardfile.h"
#include "extendedwindows.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"

#include <KvoPainterBase/kvopainter.h>
#include <KvoServerProxy/signallistener.h>
#include <LinkEngine/model.h>
#include <mole/molename.h>

#include <algorithm>

namespace {

constexpr int DocumentResendMs = 200;

void clearTopmostBoard(const QList<SharingWidget *> &windows, const QString &fileId,
    const QHash<SharingWidget *, QString> &offered)
{
    // The list runs from bottom to top, so the search starts at its end.
    const auto found = std::find_if(windows.rbegin(), windows.rend(),
        [&fileId](const SharingWidget *window) { return window->fileId() == fileId; });
    if (found == windows.rend() || !(*found)->getWhiteBoard())
        return;

    SharingWidget *window = *found;
    KvoPainterBase::KvoPainter *board = window->getWhiteBoard();
    KvoPainterBase::MoleFileInfo info = board->moleFileInfo();
    info.name = boardFileName(window->getFileKey().fileName);
    board->setMoleFileInfo(info, true);
    const QPointer<Model> model = Model::getInstance();
    // clearByUser comes first in the condition, so the board is cleared even without a model. The
    // class is told only if the clearing reports success.
    if (board->clearByUser(offered.value(window, board->shownName())) && model)
        model->tellCleared(window->filename());
    board->setMoleFileInfo(info, true);

    // The window is the timer's context: if it is deleted before the delay is over, nothing is
    // sent.
    if (window->getWidgetType() == SharingWidget::Pdf)
        QTimer::singleShot(DocumentResendMs, window, [window] { window->sendStatus(); });
}

} // namespace

// --- Channels

void SharingWidgetMgr::registerFootpath(const QString &name)
{
    if (const auto model = Model::getInstance())
        model->regFootpath(name);
}

void SharingWidgetMgr::unregisterFootpath(const QString &name)
{
    if (const auto model = Model::getInstance())
        model->unRegFootpath(name);
}

void SharingWidgetMgr::registerAntCave(const QString &name)
{
    // A name registered twice keeps its first listener. The listener has to exist before the
    // footpath is registered, or the kept edits would arrive with nobody to hear them.
    auto &listener = m_antCaveListeners[name];
    if (!listener)
        listener = std::make_unique<SignalListener<MoleAntMoveItem>>(
            [this, name](const std::shared_ptr<MoleAntMoveItem> &item) { onMoleAntMoveItem(name, *item); },
            this);
    registerFootpath(name); // what the class has kept of them follows
}

void SharingWidgetMgr::unregisterAntCave(const QString &name)
{
    unregisterFootpath(name);
    m_antCaveListeners.erase(name);
}

// Every listener hears the edits of every window.
void SharingWidgetMgr::onMoleAntMoveItem(const QString &listener, const MoleAntMoveItem &item)
{
    const auto body = item.getBody();
    const QString name = QString::fromStdString(body->name);
    // An empty id yields the bare prefix; what follows it in the name is passed on as the id.
    const QString prefix = MOLE::antCaveName({});
    if (name != listener || !name.startsWith(prefix))
        return;

    for (const std::string &data : body->datas)
        sharingInformSlot(QByteArray::fromStdString(data), body->uid, name.mid(prefix.size()), MOLE::AntMove);
}

// --- Clearing

QList<ClearBoardItemData> SharingWidgetMgr::getClearBoardData()
{
    QList<ClearBoardItemData> boards;
    // Starts the notes afresh, so getExtendClearBoardData must run after this, or its entry is
    // lost.
    m_offeredBoards.clear();
    for (SharingWidget *window : m_windows.windows()) {
        if (window->getMinimum())
            continue;
        ClearBoardItemData item;
        item.fileId = window->fileId();
        item.fileName = window->filename();
        if (const KvoPainterBase::KvoPainter *board = window->getWhiteBoard()) {
            item.boardEmpty = board->isBoardEmpty();
            item.isAllInView = board->isAllInView();
            item.thumbnail = window->captureContent();
            m_offeredBoards.insert(window, board->shownName());
        }
        // Prepending reverses the stack: the topmost window comes first. Windows without a board
        // are listed too, just without board state or thumbnail.
        boards.prepend(item);
    }
    return boards;
}

ClearBoardItemData *SharingWidgetMgr::getExtendClearBoardData()
{
    SharingWidget *window = m_extended->current();
    const KvoPainterBase::KvoPainter *board = window ? window->getWhiteBoard() : nullptr;
    if (!board)
        return nullptr;

    m_offeredBoards.insert(window, board->shownName());
    // Nothing here keeps the item, so the caller has to delete it. Null means there is no current
    // extended window or it has no board.
    auto *item = new ClearBoardItemData;
    item->boardEmpty = board->isBoardEmpty();
    item->isAllInView = board->isAllInView();
    item->thumbnail = window->grab();
    item->fileId = window->fileId();
    item->fileName = window->filename();
    item->window = window;
    return item;
}

void SharingWidgetMgr::clearBoard(const QString &fileId)
{
    clearTopmostBoard(m_windows.windows(), fileId, m_offeredBoards);
}

void SharingWidgetMgr::clearExtendScreenBoard(const QString &fileId)
{
    clearTopmostBoard(m_extended->windows(), fileId, m_offeredBoards);
}
