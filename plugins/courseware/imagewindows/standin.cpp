/*
 * Keeps the strokes on the shown picture in UnsavedBoards when the window is the user's own or its
 * opener can't save them, and adds what was kept before to the painter. watch() sets the picture
 * on which bring() and keep() work. end() forgets it and tells whether m_kept has names that
 * aren't settled.
 */
#include "standin.h"

#include "sharingwidget/sharingwidget.h"

#include <KvoCommon/imageviewer.h>
#include <KvoPainter/boardlayer.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/kvoxpainterbase.h>
#include <KvoPainterBase/kvopainter.h>
#include <LinkEngine/model.h>

#include <algorithm>
#include <utility>

namespace {

bool isOwn(const BoardItem &item) // in part
{
    // An item of somebody else counts, too, when one of its letters is the user's own and isn't
    // gone.
    return BoardLayer::isOwn(item.id)
        || std::any_of(item.letters.begin(), item.letters.end(),
            [](const BoardLetter &letter) { return !letter.isGone && BoardLayer::isOwn(letter.id); });
}

bool hasDrawn(const BoardSnapshot &board)
{
    return std::any_of(board.items.begin(), board.items.end(),
        [](const auto &entry) { return !entry.second.isErased() && isOwn(entry.second); });
}

} // namespace

// He has left, or may not operate windows any more.
bool StandIn::isNeeded() const
{
    const QPointer<Model> model = Model::getInstance();
    const quint64 opener = m_window.openerUid();
    // Being online isn't enough: an opener who may not operate windows is stood in for as well.
    return model && !m_window.isMyOpen() && !(model->isOnline(opener) && model->mayOperate(opener));
}

void StandIn::watch(const UnsavedBoards::Key &picture, bool isMarked)
{
    m_picture = picture;
    m_isMarked = isMarked;
}

// Once, since others may clear the picture.
bool StandIn::bring()
{
    KvoPainterBase::KvoPainter *board = m_viewer.getPainter();
    const QString name = m_viewer.getMoleName();
    // These returns leave wasBrought as it is, so a call that comes too early can be repeated.
    if (m_picture.name.isEmpty() || m_window.isMyOpen() || !m_window.getAuthority() || !board
        || (m_isMarked && !isNeeded() && board->settledAs(name) == KvoXPainterBase::fingerprint({})))
        return false; // the opener's program says last what all was saved as
    UnsavedBoards::Board &kept = m_boards.of(m_picture);
    // Set even when nothing is kept, so that strokes kept from now on aren't added to the board
    // they came from.
    if (std::exchange(kept.wasBrought, true))
        return false;
    if (const QByteArray edb = kept.unknown(); !edb.isEmpty()) {
        // The turn is told before the data is added, and only where nothing was written on the
        // picture yet.
        if (!board->wasWrittenOn(name))
            board->tellPictureTurn(m_viewer.getImageRotate());
        board->addBoardData(edb);
        m_kept.insert(m_picture.name);
    }
    return true;
}

void StandIn::keep()
{
    KvoPainterBase::KvoPainter *board = m_viewer.getPainter();
    const bool standsIn = m_window.getAuthority() && isNeeded();
    if (m_picture.name.isEmpty() || (!m_window.isMyOpen() && !standsIn) || !m_viewer.hasPicture() || !board)
        return;
    bring(); // before it is replaced
    if (!board->isBoardEmpty() && !board->isSettled(m_viewer.getMoleName())) {
        const BoardSnapshot drawn = board->snapshot();
        if (standsIn && !hasDrawn(drawn))
            return; // who has keeps it
        m_boards.keep(m_picture, drawn);
        // Boards of the user's own window stay out of m_kept, so end() doesn't count them.
        if (standsIn)
            m_kept.insert(m_picture.name);
    } else if (board->wasWrittenOn(m_viewer.getMoleName())) {
        m_boards.of(m_picture).work.giveUp(); // it is saved, or has gone again
    }
}

// What is given up isn't to come back from here.
bool StandIn::end(const QStringList &settled)
{
    m_picture = {};
    // Taken out at once: a second end() finds nothing and returns false.
    const QSet<QString> kept = std::exchange(m_kept, {});
    if (!kept.isEmpty())
        m_boards.giveUp(settled);
    // With a and b kept and only a settled, b makes this true, provided that the opener still
    // can't save.
    return isNeeded() && std::any_of(kept.begin(), kept.end(), [&settled](const QString &name) {
        return !settled.contains(name);
    });
}
