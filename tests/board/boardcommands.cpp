#include <support/member/membercommand.h>

#include <sharingwidget/sharingwidget.h>

#include <KvoPainter/boardtools.h>
#include <KvoPainterBase/kvopainter.h>

#include <QCryptographicHash>
#include <QRandomGenerator>
#include <QTest>

namespace {

using namespace BoardToolType;

// Somebody who can't leave the board alone. What he hears of the others meanwhile comes in between.
class Scribbler
{
public:
    Scribbler(KvoPainterBase::KvoPainter *board, quint32 seed)
        : m_board(board)
        , m_random(seed)
    { }

    void dot()
    {
        BoardTools::instance()->setCurrentTool(BoardToolPen(FreeHand, 10, Qt::red, Solid));
        QTest::mouseClick(m_board->viewport(), Qt::LeftButton, {}, anywhere());
    }

    void act()
    {
        const int chance = m_random.bounded(100);
        if (chance < 50)
            use(BoardToolPen(FreeHand, 4, QColor::fromRgb(m_random.generate() | 0xff000000), Solid));
        else if (chance < 60)
            use(BoardToolPen(Ellipse, 3, Qt::darkGreen, Dashed));
        else if (chance < 80)
            use(BoardToolEraser(chance < 70 ? Medium : WholeStroke));
        else if (chance < 95)
            moveSome();
        else
            m_board->clearStrokes();
    }

private:
    QPoint anywhere() { return {m_random.bounded(m_board->width()), m_random.bounded(m_board->height())}; }

    void drag(const QPoint &from, const QPoint &to)
    {
        constexpr int Steps = 10;
        QWidget *viewport = m_board->viewport();
        QTest::mousePress(viewport, Qt::LeftButton, {}, from);
        for (int i = 1; i <= Steps; ++i)
            QTest::mouseMove(viewport, from + (to - from) * i / Steps);
        QTest::mouseRelease(viewport, Qt::LeftButton, {}, to);
    }

    void use(const BoardToolBase &tool)
    {
        BoardTools::instance()->setCurrentTool(tool);
        drag(anywhere(), anywhere());
    }

    void moveSome()
    {
        use(BoardToolBase(Board::FrameSelection));
        drag(anywhere(), anywhere());
    }

    KvoPainterBase::KvoPainter *m_board;
    QRandomGenerator m_random;
};

int scribbles = 0;

// "times" things that one does at a board, or with "dots" only that.
const MemberCommand scribble("scribble", [](const QJsonObject &arguments) {
    Scribbler scribbler(
        Member::sharedWindow(arguments)->getWhiteBoard(), quint32(arguments.value("seed").toInt()));
    for (int left = arguments.value("times").toInt(); left > 0; --left)
        arguments.value("dots").toBool() ? scribbler.dot() : scribbler.act();
    BoardTools::instance()->setCurrentTool(BoardToolBase());
    ++scribbles;
    return QJsonValue();
});

// How often he has come to an end with it.
const MemberCommand hasScribbled("hasScribbled", [](const QJsonObject &) { return scribbles; });

// Draws a line and leaves the pen on the board.
const MemberCommand holdPen("holdPen", [](const QJsonObject &arguments) {
    QWidget *viewport = Member::sharedWindow(arguments)->getWhiteBoard()->viewport();
    BoardTools::instance()->setCurrentTool(BoardToolPen(FreeHand, 4, Qt::red, Solid));
    QTest::mousePress(viewport, Qt::LeftButton, {}, {20, 20});
    for (int x = 20; x <= 100; x += 5)
        QTest::mouseMove(viewport, {x, 40});
    return QJsonValue();
});

const MemberCommand clearBoard("clearBoard", [](const QJsonObject &arguments) {
    Member::sharedWindow(arguments)->getWhiteBoard()->clearStrokes();
    return QJsonValue();
});

// The same for two members when their windows are of one size and everything on their boards looks alike.
const MemberCommand boardPicture("boardPicture", [](const QJsonObject &arguments) {
    const QImage image = Member::sharedWindow(arguments)->getWhiteBoard()->grab().toImage();
    if (arguments.contains("file"))
        image.save(arguments.value("file").toString());
    QCryptographicHash hash(QCryptographicHash::Md5);
    hash.addData(reinterpret_cast<const char *>(image.constBits()), int(image.sizeInBytes()));
    return QString::fromLatin1(hash.result().toHex());
});

} // namespace
