#include <support/member/membercommand.h>

#include <sharingwidget/sharingwidget.h>

#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/boardtools.h>
#include <KvoPainterBase/kvopainter.h>

#include <QApplication>
#include <QJsonArray>
#include <QMouseEvent>
#include <QPointer>
#include <QTest>

namespace {

using namespace BoardToolType;
using KvoPainterBase::KvoPainter;

// Of the "window", null while it has none; without it the class's own.
KvoPainter *boardOf(const QJsonObject &arguments)
{
    return arguments.contains("window")
        ? Member::sharedWindow(arguments)->getWhiteBoard()
        : Member::widget({{"widget", "classBoard"}})->findChild<KvoPainter *>();
}

// Each colour and each text.
QJsonArray contentOf(KvoPainter *board)
{
    QJsonArray content;
    if (!board)
        return content;
    for (const auto &[id, item] : board->snapshot().items)
        content.append(item.text.isEmpty() ? QColor(item.color).name() : item.text);
    return content;
}

// Also on what other windows cover. "place": [x, y], parts of the board.
void drag(const QPointer<KvoPainter> &board, const QJsonObject &arguments, const QPoint &way = {})
{
    const QJsonArray place = arguments.value("place").toArray();
    const QSize size = board ? board->viewport()->size() : QSize();
    const QPoint start(
        int(place.at(0).toDouble() * size.width()), int(place.at(1).toDouble() * size.height()));
    const auto send = [&](QEvent::Type type, const QPoint &point, Qt::MouseButton button) {
        if (!board || !board->isEnabled())
            return; // another one may have closed it
        QMouseEvent event(type, point, board->viewport()->mapToGlobal(point), button,
            type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, {});
        QCoreApplication::sendEvent(board->viewport(), &event);
    };
    send(QEvent::MouseButtonPress, start, Qt::LeftButton);
    send(QEvent::MouseMove, start + way / 2, Qt::NoButton);
    send(QEvent::MouseMove, start + way, Qt::NoButton);
    send(QEvent::MouseButtonRelease, start + way, Qt::LeftButton);
}

// A line in this "colour". Whether the board has it.
const MemberCommand drawLine("drawLine", [](const QJsonObject &arguments) {
    const QPointer<KvoPainter> board = boardOf(arguments);
    const QColor colour(arguments.value("colour").toString());
    BoardTools::instance()->setCurrentTool(BoardToolPen(FreeHand, 4, colour, Solid));
    drag(board, arguments, {60, 20});
    BoardTools::instance()->setCurrentTool(BoardToolBase());
    return contentOf(board).contains(colour.name());
});

// Stays open until the member does something else. Whether the board took it.
const MemberCommand leaveText("leaveText", [](const QJsonObject &arguments) {
    const QPointer<KvoPainter> board = boardOf(arguments);
    BoardTools::instance()->setCurrentTool(BoardToolText(24, Qt::black));
    drag(board, arguments);
    if (!board || board->keyBlockCount() == 0)
        return false;
    QTest::keyClicks(board, arguments.value("text").toString());
    return true;
});

const MemberCommand boardContent(
    "boardContent", [](const QJsonObject &arguments) { return contentOf(boardOf(arguments)); });

} // namespace
