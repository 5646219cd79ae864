/*
 * Builds a grid of checkable buttons in four groups and reads the chosen style back from them. The
 * button ids carry the values: shape and line style by enumerator, size by its own number, color
 * by its index in Colors. Only the color is also stored, since it may be one that no button has.
 * User clicks arrive through idClicked, which setChecked() doesn't trigger, and that keeps the
 * setters silent.
 */
#include "fontboxinroom.h"

#include "colorswatch.h"
#include "kvopaintertablepenbutton.h"

#include <QButtonGroup>
#include <QGridLayout>

namespace {

constexpr int Columns = 7;
constexpr int CellSize = 28;

constexpr int PenWidths[] = {2, 4, 8, 16};
constexpr int TextHeights[] = {16, 20, 24, 36, 56};

constexpr QRgb Colors[] = {0xFFFFFF, 0x000000, 0x8C919E, 0xFF8F1F, 0xF33B1F, 0xFFC53D, 0x30BA78, 0x0E7A4B,
    0x2FC6D6, 0x2B7DE9, 0x8A4DE8, 0xF25EA3};
// setSelectedColor() relies on this: the index just past the presets has to be the id of the last
// button.
static_assert(std::size(Colors) == FontBoxInRoom::MoreColors);

const QString CellStyle = QStringLiteral(
    "QToolButton{border:1px solid transparent;border-radius:4px;background:transparent;color:#F5F5F5;}"
    "QToolButton:hover{background:#404040;}"
    "QToolButton:checked{border-color:#30BA78;background:#404040;}");

// A setter may name what the box doesn't offer: then nothing is checked.
void check(QButtonGroup *group, int id)
{
    // Null for an unknown id, which unchecks all buttons and makes checkedId() -1. An exclusive
    // group refuses to uncheck its checked button, so exclusivity is lifted for the loop.
    QAbstractButton *button = group->button(id);
    group->setExclusive(false);
    for (QAbstractButton *other : group->buttons())
        other->setChecked(other == button);
    group->setExclusive(true);
}

template <class Button>
Button *addCell(QGridLayout *layout, int row, QButtonGroup *group, int id)
{
    auto *button = new Button(layout->parentWidget());
    button->setFixedSize(CellSize, CellSize);
    button->setCheckable(true);
    button->setFocusPolicy(Qt::NoFocus);
    button->setStyleSheet(CellStyle);
    group->addButton(button, id);

    int column = 0;
    // The first free column of the row, so cells line up in the order they are added. In the pen's
    // row 1, three line styles take columns 0 to 2 and four sizes take 3 to 6.
    while (layout->itemAtPosition(row, column))
        ++column;
    layout->addWidget(button, row, column);
    return button;
}

} // namespace

FontBoxInRoom::FontBoxInRoom(Tool tool, QWidget *parent)
    : ToolPopup(parent)
    , m_tool(tool)
    , m_shapes(new QButtonGroup(this))
    , m_lineStyles(new QButtonGroup(this))
    , m_sizes(new QButtonGroup(this))
    , m_colors(new QButtonGroup(this))
{
    auto *layout = new QGridLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(2);
    // Shapes go before sizes, as both fill row 1 from the left. For texts m_shapes and
    // m_lineStyles stay empty, and setShape() below has no effect.
    if (tool == Pen)
        addShapes(layout);
    addSizes(layout);
    addColors(layout);
    setShape(BoardToolType::FreeHand);
    setSize(0);
    setColor(0);
    adjustSize();

    connect(m_shapes, &QButtonGroup::idClicked, this, &FontBoxInRoom::shapeChanged);
    connect(m_lineStyles, &QButtonGroup::idClicked, this, &FontBoxInRoom::lineStyleChange);
    connect(m_sizes, &QButtonGroup::idClicked, this, &FontBoxInRoom::sizeChanged);
    connect(m_colors, &QButtonGroup::idClicked, this, [this](int id) {
        // Stored before the signal, so a listener that calls getSelectedColor() gets the new
        // preset.
        if (id != MoreColors)
            m_color = QColor(Colors[id]);
        emit colorChanged(id);
    });
}

void FontBoxInRoom::addShapes(QGridLayout *layout)
{
    using namespace BoardToolType;
    struct Entry
    {
        ShapeType shape;
        QString name;
    };
    for (const Entry &entry : {Entry{FreeHand, qtTrId("ID_PaintBrush")},
             {Marker, qtTrId("ID_EdbEditorPreview_Marker")}, {Chalk, qtTrId("ID_EdbEditorPreview_Chalk")},
             {Line, qtTrId("ID_EdbEditorPreview_Line")}, {Arrow, qtTrId("ID_EdbEditorPreview_Arrow")},
             {Rectangle, qtTrId("ID_EdbEditorPreview_Rectangle")},
             {Ellipse, qtTrId("ID_EdbEditorPreview_Ellipse")}}) {
        auto *button = addCell<KvoPainterTablePenButton>(layout, 0, m_shapes, entry.shape);
        button->setLineType(entry.shape);
        button->setLineWidth(entry.shape == Marker || entry.shape == Chalk ? 6 : 2);
        button->setToolTip(entry.name);
    }
    for (LineStyle style : {Solid, Dashed, Dotted}) {
        auto *button = addCell<KvoPainterTablePenButton>(layout, 1, m_lineStyles, style);
        button->setLineType(Line);
        button->setLineStyle(style);
        button->setLineWidth(2);
    }
    check(m_lineStyles, Solid);
}

void FontBoxInRoom::addSizes(QGridLayout *layout)
{
    if (m_tool == Pen) {
        for (int width : PenWidths) {
            auto *button = addCell<KvoPainterTablePenButton>(layout, 1, m_sizes, width);
            // A thinner stroke than the real one, to fit the cell: 2, 4, 8 and 16 are drawn as 2,
            // 3, 5 and 9.
            button->setLineWidth(width / 2 + 1);
        }
        return;
    }
    for (int height : TextHeights) {
        auto *button = addCell<QToolButton>(layout, 1, m_sizes, height);
        button->setText(QString::number(height));
    }
}

void FontBoxInRoom::addColors(QGridLayout *layout)
{
    for (int id = 0; id <= MoreColors; ++id) {
        auto *swatch = new ColorSwatch(id == MoreColors ? QColor(Qt::transparent) : QColor(Colors[id]), this);
        m_colors->addButton(swatch, id);
        // Colors start at row 2, below shapes and sizes. With 7 columns, id 6 ends row 2, id 7
        // begins row 3 and id 12 lands in row 3, column 5.
        layout->addWidget(swatch, 2 + id / Columns, id % Columns, Qt::AlignCenter);
        // Overwritten on each pass, so it ends as the last swatch, the one for more colors.
        m_moreColors = swatch;
    }
    m_moreColors->setToolTip(qtTrId("ID_EdbEditorPreview_MoreColors"));
}

BoardToolType::ShapeType FontBoxInRoom::getSelectedShape() const
{
    // With nothing checked the id is -1, which becomes the enumerator of value 0.
    // getSelectedSize() passes the -1 on.
    return static_cast<BoardToolType::ShapeType>(qMax(0, m_shapes->checkedId()));
}

void FontBoxInRoom::setShape(int shape)
{
    check(m_shapes, shape);
}

BoardToolType::LineStyle FontBoxInRoom::getLineStyle() const
{
    return static_cast<BoardToolType::LineStyle>(qMax(0, m_lineStyles->checkedId()));
}

int FontBoxInRoom::getSelectedSize() const
{
    return m_sizes->checkedId();
}

void FontBoxInRoom::setSelectedSize(int size)
{
    check(m_sizes, size);
}

void FontBoxInRoom::setSize(int index)
{
    // The index isn't checked: it must be 0 to 3 for a pen, 0 to 4 for texts.
    check(m_sizes, m_tool == Pen ? PenWidths[index] : TextHeights[index]);
}

void FontBoxInRoom::setSelectedColor(const QColor &color)
{
    m_color = color;
    // rgb() sets the alpha bits, which the table lacks, so they are masked off: 0xFFF33B1F becomes
    // 0xF33B1F and gives id 4. A color that isn't found gives 12, MoreColors. m_color keeps the
    // color as passed, alpha included.
    const auto *preset = std::find(std::begin(Colors), std::end(Colors), color.rgb() & RGB_MASK);
    check(m_colors, int(preset - std::begin(Colors))); // behind them: more colors
}

void FontBoxInRoom::setColor(int index)
{
    setSelectedColor(Colors[index]);
}

void FontBoxInRoom::updataMorebuttonColor(const QColor &color)
{
    m_moreColors->setColor(color);
}
