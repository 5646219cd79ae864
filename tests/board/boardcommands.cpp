#include <support/member/membercommand.h>

#include <sharingwidget/sharingwidget.h>

#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/boardtools.h>
#include <KvoPainter/edbfile.h>
#include <KvoPainterBase/kvopainter.h>

#include <QBuffer>
#include <QFile>
#include <QRandomGenerator>
#include <QTest>

namespace {

using namespace BoardToolType;

// Some have none, or offer it to nobody.
KvoPainterBase::KvoPainter *whiteBoard(const QJsonObject &arguments)
{
    KvoPainterBase::KvoPainter *board = Member::sharedWindow(arguments)->getWhiteBoard();
    if (!board)
        throw MemberError(QStringLiteral("the window has no board"));
    return board;
}

// Goes through the window, as from a real mouse. Others may close the board meanwhile.
void drag(const KvoPainterBase::KvoPainter *board, const QVector<QPoint> &path, bool release = true)
{
    QWindow *top = board->window()->windowHandle();
    if (!top)
        return; // its window is about to go
    const QPoint corner = board->viewport()->mapTo(board->window(), QPoint());
    QTest::mousePress(top, Qt::LeftButton, {}, corner + path.first());
    for (const QPoint &place : path)
        QTest::mouseMove(top, corner + place);
    if (release)
        QTest::mouseRelease(top, Qt::LeftButton, {}, corner + path.last());
}

// Somebody who can't leave the board alone. What he hears of the others meanwhile comes in between.
class Scribbler
{
public:
    Scribbler(KvoPainterBase::KvoPainter *board, quint32 seed)
        : m_board(board)
        , m_random(seed)
    { }

    bool hasBoard() const // in reach: others may have minimised or covered it
    {
        return m_board && !m_board->visibleRegion().isEmpty();
    }

    void dot(const BoardToolBase &tool)
    {
        BoardTools::instance()->setCurrentTool(tool);
        drag(m_board, {anywhere()});
    }

    void act()
    {
        const int chance = m_random.bounded(100);
        if (chance < 10)
            writeSome();
        else if (chance < 50)
            use(BoardToolPen(FreeHand, 4, QColor::fromRgb(m_random.generate() | 0xff000000), Solid));
        else if (chance < 60)
            use(BoardToolPen(Ellipse, 3, Qt::darkGreen, Dashed));
        else if (chance < 80)
            use(BoardToolEraser(chance < 70 ? Medium : WholeStroke));
        else if (chance < 99)
            moveSome();
        else
            m_board->clearStrokes();
    }

private:
    QPoint anywhere() // that a mouse reaches: a document's board is longer than its window
    {
        const QRect seen = m_board->visibleRegion().boundingRect();
        return seen.topLeft() + QPoint(m_random.bounded(seen.width()), m_random.bounded(seen.height()));
    }

    void use(const BoardToolBase &tool)
    {
        BoardTools::instance()->setCurrentTool(tool);
        drag(m_board, {anywhere(), anywhere(), anywhere()});
    }

    // Often in the same text as others.
    void writeSome()
    {
        BoardTools::instance()->setCurrentTool(BoardToolText(24, Qt::blue));
        drag(m_board, {{60, 60 + 80 * m_random.bounded(3)}});
        for (int left = m_random.bounded(1, 8); left > 0 && hasBoard(); --left)
            QTest::keyClick(m_board,
                m_random.bounded(4) == 0 ? Qt::Key_Backspace : Qt::Key(Qt::Key_A + m_random.bounded(26)));
    }

    void moveSome()
    {
        use(BoardToolBase(Board::FrameSelection));
        if (hasBoard())
            drag(m_board, {anywhere(), anywhere()});
    }

    QPointer<KvoPainterBase::KvoPainter> m_board;
    QRandomGenerator m_random;
};

int scribbles = 0;

// "times" things that one does at a board, or with "dots" only that. "erases": such dots, with the same
// "seed".
const MemberCommand scribble("scribble", [](const QJsonObject &arguments) {
    Scribbler scribbler(
        Member::sharedWindow(arguments)->getWhiteBoard(), quint32(arguments.value("seed").toInt()));
    const BoardToolBase dot = arguments.value("erases").toBool() ? BoardToolBase(BoardToolEraser(WholeStroke))
                                                                 : BoardToolPen(FreeHand, 10, Qt::red, Solid);
    for (int left = arguments.value("times").toInt(); left > 0 && scribbler.hasBoard(); --left)
        arguments.value("dots").toBool() ? scribbler.dot(dot) : scribbler.act();
    BoardTools::instance()->setCurrentTool(BoardToolBase());
    ++scribbles;
    return QJsonValue();
});

// How often he has come to an end with it.
const MemberCommand hasScribbled("hasScribbled", [](const QJsonObject &) { return scribbles; });

// Writes on in the text there, or begins one, and leaves it open until "endText".
const MemberCommand writeOnBoard("writeOnBoard", [](const QJsonObject &arguments) {
    BoardTools::instance()->setCurrentTool(BoardToolText(24, Qt::red));
    const QPointer<KvoPainterBase::KvoPainter> board
        = Member::partOfWindow<KvoPainterBase::KvoPainter>(arguments);
    drag(board, {{60, arguments.value("at").toInt(100)}});
    if (!board)
        throw MemberError(QStringLiteral("others have closed the board"));
    QTest::keyClick(board, Qt::Key_End);
    QTest::keyClicks(board, arguments.value("text").toString());
    return QJsonValue();
});

const MemberCommand endText("endText", [](const QJsonObject &) {
    BoardTools::instance()->setCurrentTool(BoardToolBase());
    return QJsonValue();
});

// Draws a line and leaves the pen on the board.
const MemberCommand holdPen("holdPen", [](const QJsonObject &arguments) {
    const KvoPainterBase::KvoPainter *board = whiteBoard(arguments);
    BoardTools::instance()->setCurrentTool(BoardToolPen(FreeHand, 4, Qt::red, Solid));
    drag(board, {{20, 20}, {60, 40}, {100, 40}}, false);
    return QJsonValue();
});

// Draws on from there, and takes the pen off the board.
const MemberCommand liftPen("liftPen", [](const QJsonObject &arguments) {
    const KvoPainterBase::KvoPainter *board = whiteBoard(arguments);
    QWindow *top = board->window()->windowHandle();
    const QPoint end = board->viewport()->mapTo(board->window(), QPoint(140, 80));
    QTest::mouseMove(top, end);
    QTest::mouseRelease(top, Qt::LeftButton, {}, end);
    return QJsonValue();
});

// As on homework pictures.
const MemberCommand letMarksStay("letMarksStay", [](const QJsonObject &arguments) {
    whiteBoard(arguments)->setMarksStay(true);
    return QJsonValue();
});

// "tool": a name of the kind below, "path": [[x, y], …] on the board.
const MemberCommand useTool("useTool", [](const QJsonObject &arguments) {
    static const QMap<QString, BoardToolBase> tools{
        {"pen", BoardToolPen(FreeHand, 6, Qt::red, Solid)},
        {"eraser", BoardToolEraser(Medium)},
        {"whole lines", BoardToolEraser(WholeStroke)},
        {"frame", BoardToolBase(Board::FrameSelection)},
        {"text", BoardToolText(24, Qt::red)},
    };
    const QPointer<KvoPainterBase::KvoPainter> board = whiteBoard(arguments);
    BoardTools::instance()->setCurrentTool(tools.value(arguments.value("tool").toString()));
    QVector<QPoint> path;
    for (const QJsonValue &place : arguments.value("path").toArray())
        path.append({place[0].toInt(), place[1].toInt()});
    drag(board, path);
    if (!board)
        throw MemberError(QStringLiteral("others have closed the board"));
    for (const QChar letter : arguments.value("keys").toString())
        QTest::keyClick(board, letter.toLatin1());
    BoardTools::instance()->setCurrentTool(BoardToolBase());
    return QJsonValue();
});

// All that is on it now.
const MemberCommand saveBoard("saveBoard", [](const QJsonObject &arguments) {
    KvoPainterBase::KvoPainter *board = whiteBoard(arguments);
    board->markSaved(board->snapshot().toEdb().toBytes());
    return QJsonValue();
});

// Whether others have lost something.
const MemberCommand clearByUser("clearByUser", [](const QJsonObject &arguments) {
    KvoPainterBase::KvoPainter *board = whiteBoard(arguments);
    return board->clearByUser(board->shownName());
});

const MemberCommand clearBoard("clearBoard", [](const QJsonObject &arguments) {
    whiteBoard(arguments)->clearStrokes();
    return QJsonValue();
});

// Of the whole program, in MB.
const MemberCommand memory("memory", [](const QJsonObject &) {
    QFile pages("/proc/self/statm");
    return pages.open(QIODevice::ReadOnly) ? pages.readAll().split(' ').value(1).toInt() / 256 : 0;
});

// What the member sees of the board, or of "widget", as a picture file in base64.
const MemberCommand boardPicture("boardPicture", [](const QJsonObject &arguments) {
    QWidget *board = arguments.contains("widget") ? Member::widget(arguments) : whiteBoard(arguments);
    QByteArray file;
    QBuffer buffer(&file);
    board->grab().save(&buffer, "PNG");
    return QString::fromLatin1(file.toBase64());
});

} // namespace
