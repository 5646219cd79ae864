/*
 * Builds a bar of tool and color buttons and keeps it in step with BoardTools. A click leads to
 * choose(), which joins the checked tool with the checked color and sets the result there. A tool
 * set elsewhere comes back through followTool(), which only checks a button and makes no choice of
 * its own. The buttons' ids are indexes into m_tools and m_colors, and id 0 is the pointer. A
 * place the user has chosen is kept as a share of the free room, so it still fits after folding or
 * in another room.
 */
#include "boardpalette.h"

#include "shellstyle.h"

#include <KvoPainter/boardtools.h>

#include <QButtonGroup>
#include <QHBoxLayout>
#include <QLabel>
#include <QMouseEvent>
#include <QPainter>
#include <QToolButton>

#include <algorithm>

namespace {

QIcon colorIcon(const QColor &color)
{
    QPixmap pixmap(32, 32);
    // A new pixmap holds undefined pixels, which would show around the disc.
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(QColor(255, 255, 255, 70), 2));
    painter.setBrush(color);
    painter.drawEllipse(QRectF(3, 3, 26, 26));
    return QIcon(pixmap);
}

QWidget *separator()
{
    auto *line = new QWidget;
    line->setObjectName(QStringLiteral("paletteSeparator"));
    line->setFixedSize(1, 20);
    return line;
}

} // namespace

BoardPalette::BoardPalette(QWidget *parent)
    : QWidget(parent)
    , m_content(new QWidget)
    , m_toolButtons(new QButtonGroup(this))
    , m_colorButtons(new QButtonGroup(this))
{
    setObjectName(QStringLiteral("boardPalette"));
    ShellStyle::apply(this);

    auto *parts = new QHBoxLayout(this);
    parts->setContentsMargins(4, 6, 8, 6);
    parts->setSpacing(0);
    auto *grip = new QLabel;
    grip->setObjectName(QStringLiteral("paletteGrip"));
    grip->setPixmap(ShellStyle::icon(QStringLiteral("move")).pixmap(12, 24));
    grip->setToolTip(qtTrId("ID_Desktop_MoveTools"));
    grip->setCursor(Qt::SizeAllCursor);
    parts->addWidget(grip);
    parts->addSpacing(2);
    m_unfold = ShellStyle::addButton(
        parts, ShellStyle::icon(QStringLiteral("pen")), qtTrId("ID_Desktop_DrawingTools"));
    m_unfold->setObjectName(QStringLiteral("unfoldTools"));
    m_unfold->setCheckable(true);
    // The palette begins unfolded; setFolded() shows this button whenever it hides m_content.
    m_unfold->hide();
    parts->addWidget(m_content);
    auto *layout = new QHBoxLayout(m_content);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);

    using namespace BoardToolType;
    // An invalid color: the entries are kept without one, and choose() fills in the checked one.
    const QColor none;
    // Has to be the first: putDown() and isDrawing() take id 0 for the pointer.
    addTool(layout, QStringLiteral("pointer"), qtTrId("ID_Desktop_Pointer"), BoardToolBase());
    addTool(
        layout, QStringLiteral("select"), qtTrId("ID_Desktop_Select"), BoardToolBase(Board::FrameSelection));
    addTool(
        layout, QStringLiteral("lasso"), qtTrId("ID_Desktop_Lasso"), BoardToolBase(Board::LassoSelection));
    addTool(layout, QStringLiteral("pen"), qtTrId("ID_Desktop_Pen"), BoardToolPen(FreeHand, 4, none, Solid));
    addTool(
        layout, QStringLiteral("marker"), qtTrId("ID_Desktop_Marker"), BoardToolPen(Marker, 18, none, Solid));
    addTool(layout, QStringLiteral("arrow"), qtTrId("ID_Desktop_Arrow"), BoardToolPen(Arrow, 4, none, Solid));
    addTool(layout, QStringLiteral("rectangle"), qtTrId("ID_Desktop_Rectangle"),
        BoardToolPen(Rectangle, 4, none, Solid));
    addTool(layout, QStringLiteral("text"), qtTrId("ID_Desktop_Text"), BoardToolText(24, none));
    addTool(layout, QStringLiteral("eraser"), qtTrId("ID_Desktop_Eraser"), BoardToolEraser(Medium));
    layout->addSpacing(6);
    layout->addWidget(separator());
    layout->addSpacing(6);
    addColor(layout, 0xFF5A5F, qtTrId("ID_Desktop_Red"));
    addColor(layout, 0xFFC53D, qtTrId("ID_Desktop_Yellow"));
    addColor(layout, 0x3DD68C, qtTrId("ID_Desktop_Green"));
    addColor(layout, 0x4C9BFF, qtTrId("ID_Desktop_Blue"));
    addColor(layout, 0xFFFFFF, qtTrId("ID_Desktop_White"));
    layout->addSpacing(6);
    layout->addWidget(separator());
    layout->addSpacing(6);
    QToolButton *clear
        = ShellStyle::addButton(layout, QStringLiteral("clear"), qtTrId("ID_Desktop_ClearBoard"));
    connect(clear, &QToolButton::clicked, this, [this, clear] {
        emit clearRequested({clear->mapToGlobal(QPoint(0, 0)), clear->size()});
    });

    // choose() needs a checked button in both groups, else checkedId() is -1 and no index. So this
    // comes before putDown(), which checks the pointer and then chooses.
    m_colorButtons->button(0)->setChecked(true);
    // idToggled also comes when code checks a button, so the icon follows in any case. idClicked
    // comes for clicks alone, which is why putDown() and takePen() call choose() themselves.
    connect(m_toolButtons, &QButtonGroup::idToggled, this, &BoardPalette::showToolInUse);
    putDown();
    connect(m_toolButtons, &QButtonGroup::idClicked, this, &BoardPalette::choose);
    connect(m_colorButtons, &QButtonGroup::idClicked, this, &BoardPalette::choose);
    connect(BoardTools::instance(), &BoardTools::currentToolChanged, this, &BoardPalette::followTool);
    connect(m_unfold, &QToolButton::clicked, this, [this] {
        // A tool that is already in use stays; only the pointer gives way to the pen.
        if (!isDrawing())
            takePen();
        setFolded(false);
    });
    adjustSize();
}

void BoardPalette::putDown()
{
    m_toolButtons->button(0)->setChecked(true);
    choose();
}

// Whoever presses the button with the pencil means to write.
void BoardPalette::takePen()
{
    // Relies on an entry in this mode: without one, the id would be m_tools.size(), for which
    // button() returns null.
    const auto pen = std::find_if(
        m_tools.cbegin(), m_tools.cend(), [](const BoardToolBase &tool) { return tool.mode == Board::Pen; });
    m_toolButtons->button(int(pen - m_tools.cbegin()))->setChecked(true);
    choose();
}

bool BoardPalette::isDrawing() const
{
    return m_toolButtons->checkedId() != 0;
}

bool BoardPalette::isFolded() const
{
    // Unlike isVisible(), this doesn't depend on whether the palette itself shows.
    return m_content->isHidden();
}

void BoardPalette::setFolded(bool isFolded)
{
    m_content->setHidden(isFolded);
    m_unfold->setVisible(isFolded);
    showToolInUse(); // the press on it has changed it
    // Before the signal, since place() reckons with the new size.
    adjustSize();
    emit resized();
}

// --- Place

void BoardPalette::place(const QRect &room, const QPoint &home)
{
    m_room = room;
    m_home = home;
    // How far the corner can move. In a room 1000 wide that starts at 0, a palette of 300 leaves
    // 700: a home at 800 is drawn back to 700, and a chosen share of 0.5 gives 350. Folded to 60,
    // the same share gives 470.
    const QSize free = room.size() - size();
    if (m_chosenPlace.x() < 0)
        move(qMin(home.x(), room.left() + free.width()), home.y());
    else
        move(room.left() + qRound(m_chosenPlace.x() * free.width()),
            room.top() + qRound(m_chosenPlace.y() * free.height()));
}

// The buttons take their presses themselves.
void BoardPalette::mousePressEvent(QMouseEvent *event)
{
    if (event->button() == Qt::LeftButton)
        m_hold = event->pos();
}

void BoardPalette::mouseMoveEvent(QMouseEvent *event)
{
    const QSize free = m_room.size() - size();
    // Without free space there is no share to work out, and 0 would be a divisor.
    if (m_hold.isNull() || free.width() <= 0 || free.height() <= 0)
        return;
    // The corner's new place, first in the parent's coordinates, as the room is, then from the
    // room's own corner.
    const QPoint corner = mapToParent(event->pos() - m_hold) - m_room.topLeft();
    // 210 of 700 free pixels become 0.3. The bounds keep the palette in the room, and a dragged
    // one from falling below 0, which would mean home.
    m_chosenPlace = {
        qBound(0., qreal(corner.x()) / free.width(), 1.), qBound(0., qreal(corner.y()) / free.height(), 1.)};
    place(m_room, m_home);
}

void BoardPalette::mouseReleaseEvent(QMouseEvent *)
{
    m_hold = QPoint();
}

void BoardPalette::addTool(
    QHBoxLayout *layout, const QString &icon, const QString &toolTip, const BoardToolBase &tool)
{
    QToolButton *button = ShellStyle::addButton(layout, icon, toolTip);
    button->setCheckable(true);
    // The size before the append is the index that the entry is about to get, so the two steps
    // can't change places. addColor() does the same.
    m_toolButtons->addButton(button, m_tools.size());
    // Stored by value as the base class: what a derived tool held in members of its own would be
    // cut off.
    m_tools.append(tool);
}

void BoardPalette::addColor(QHBoxLayout *layout, const QColor &color, const QString &name)
{
    QToolButton *button = ShellStyle::addButton(layout, colorIcon(color), name);
    button->setObjectName(QStringLiteral("colorButton"));
    button->setCheckable(true);
    m_colorButtons->addButton(button, m_colors.size());
    m_colors.append(color);
}

// Windows of the class also take up tools and put them down, pens of other widths too.
void BoardPalette::followTool()
{
    const BoardToolBase &tool = BoardTools::instance()->currentTool();
    const auto isLike
        = [&tool](const BoardToolBase &own) { return own.mode == tool.mode && own.shape == tool.shape; };
    // The color isn't compared: a tool in any color finds its button, and the color buttons stay
    // as they are.
    const auto isSame = [&](const BoardToolBase &own) {
        return isLike(own) && own.size == tool.size && own.lineStyle == tool.lineStyle
            && own.eraser == tool.eraser;
    };
    // The exact tool goes first, then one of the same mode and shape. A free-hand pen of width 6
    // thus checks the button of width 4, while BoardTools keeps the 6. If nothing is alike, the
    // checked button stays.
    auto found = std::find_if(m_tools.cbegin(), m_tools.cend(), isSame);
    if (found == m_tools.cend())
        found = std::find_if(m_tools.cbegin(), m_tools.cend(), isLike);
    if (found != m_tools.cend())
        m_toolButtons->button(int(found - m_tools.cbegin()))->setChecked(true);
}

void BoardPalette::showToolInUse()
{
    m_unfold->setIcon(
        isDrawing() ? m_toolButtons->checkedButton()->icon() : ShellStyle::icon(QStringLiteral("pen")));
    m_unfold->setChecked(isDrawing());
}

void BoardPalette::choose()
{
    // A copy, so that the entry itself stays without a color.
    BoardToolBase tool = m_tools.at(m_toolButtons->checkedId());
    tool.color = m_colors.at(m_colorButtons->checkedId());
    BoardTools::instance()->setCurrentTool(tool);
}
