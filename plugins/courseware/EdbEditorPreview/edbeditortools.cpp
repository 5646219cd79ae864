/*
 * Builds the strip of drawing tools with their popups and turns the user's choices into the
 * current tool of the board. Each tool button has a slot that checks the button and gives
 * m_edbView a tool made from the current choices; changes in the style boxes end in the same
 * slots, so choosing a colour or size also takes up that tool. ToolStyle keeps what was chosen for
 * pen and text, and m_popups opens and places the boxes and menus. Buttons must exist before the
 * popups are attached to them.
 */
#include "edbeditorpreview.h"

#include "common/repolish.h"
#include "common/textid.h"
#include "paintertoolwidget.h"
#include "toolpopups.h"
#include "toolstyle.h"

#include <KvoBasicWidgets/kvomenu.h>
#include <KvoPainter/kvoxpainter.h>
#include <KvoWidgets/kvocolorpickerwidget.h>
#include <KvoWidgets/kvopaintertablepenbutton.h>
#include <KvoWidgets/rubberselectwidgetnormal.h>

#include <QButtonGroup>
#include <QPushButton>
#include <QShortcut>
#include <QVBoxLayout>

namespace {

constexpr QSize StripSize(45, 289);
constexpr QSize ButtonSize(46, 46);

constexpr int FirstPenSize = 1; // of the style boxes
constexpr int FirstTextSize = 2;

// The menu gets no parent here; callers fill it and then show it through the widget that carpace()
// returns.
KvoMenu *newToolMenu(KvoMenu::Look look)
{
    auto *menu = new KvoMenu(look);
    menu->setItemMargins({16, 0, 16, 0});
    menu->setArrowSize({});
    return menu;
}

} // namespace

// Relies on m_toolButtonGroup and m_popups having been created before.
void EdbEditorPreview::initToolBar()
{
    m_toolStrip = new PainterToolWidget(this);
    m_toolStrip->setFixedSize(StripSize);
    auto *layout = new QVBoxLayout(m_toolStrip);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    // The stretch comes first, so the tools gather at the lower end of the strip, in the order of
    // the addTool() calls.
    layout->addStretch();

    selectBtnLasso = new QToolButton(m_toolStrip);
    selectBtnLasso->setObjectName(QStringLiteral("selectBtnLasso"));
    m_penBtn = new KvoPainterTablePenButton(m_toolStrip);
    m_penBtn->setisEdbPreView(true);
    eraserBtn = new QToolButton(m_toolStrip);
    eraserBtn->setObjectName(QStringLiteral("eraserBtn"));
    m_textBtn = new QToolButton(m_toolStrip);
    m_textBtn->setObjectName(QStringLiteral("m_textBtn"));
    m_deleteBtn = new QPushButton(m_toolStrip);
    m_deleteBtn->setObjectName(QStringLiteral("m_deleteBtn"));
    m_shotBtn = new QPushButton(m_toolStrip);
    m_shotBtn->setObjectName(QStringLiteral("m_shotBtn"));

    addTool(selectBtnLasso, "ID_SelectMove_And", Qt::CTRL | Qt::Key_M, &EdbEditorPreview::selectBtnSlot);
    addTool(m_penBtn, "ID_PaintBrush", Qt::CTRL | Qt::Key_P, &EdbEditorPreview::penBtnSlot);
    addTool(eraserBtn, "ID_Eraser", Qt::CTRL | Qt::Key_E, &EdbEditorPreview::eraserBtnSlot);
    addTool(m_textBtn, "ID_TextBox_tool", Qt::CTRL | Qt::Key_T, &EdbEditorPreview::textBtnSlot);
    addTool(m_deleteBtn, "ID_Delete", {}, &EdbEditorPreview::deleteBtnSlot);
    // A tap opens its menu, so only the keys take a screenshot at once.
    const QKeySequence shotKeys(Qt::CTRL | Qt::ALT | Qt::Key_X);
    addTool(m_shotBtn, "ID_Edb_Screenshot", shotKeys, nullptr);
    connect(new QShortcut(shotKeys, m_shotBtn), &QShortcut::activated, this, &EdbEditorPreview::shotBtnSlot);
    // These four stay chosen, and the group, exclusive unless told otherwise, lets one of them be
    // checked at a time. Deleting and taking pictures are single actions, so their buttons stay
    // outside. The casts give the list one element type.
    for (QAbstractButton *tool :
        {static_cast<QAbstractButton *>(selectBtnLasso), static_cast<QAbstractButton *>(m_penBtn),
            static_cast<QAbstractButton *>(eraserBtn), static_cast<QAbstractButton *>(m_textBtn)}) {
        tool->setCheckable(true);
        m_toolButtonGroup->addButton(tool);
    }

    // Both need the buttons made above, to which they attach their popups.
    initStyles();
    initToolMenus();
    m_toolStrip->hide();
}

// Appends a button to the strip. With a slot, click and key both lead to it; without one, the key
// appears only in the tooltip and the caller must connect it.
void EdbEditorPreview::addTool(
    QAbstractButton *button, const char *name, const QKeySequence &key, void (EdbEditorPreview::*slot)())
{
    constexpr int SpaceBelow = 15;
    button->setFixedSize(ButtonSize);
    button->setCursor(Qt::ArrowCursor);
    // A click on a tool leaves the keyboard focus where it was, for instance in a text on the
    // board.
    button->setFocusPolicy(Qt::NoFocus);
    // With a key the tooltip reads like "name(Ctrl+E)"; without one it is the bare name.
    button->setToolTip(key.isEmpty() ? trId(name) : QStringLiteral("%1(%2)").arg(trId(name), key.toString()));
    button->installEventFilter(this);
    // Setting the key here for the screenshot button as well would give two shortcuts for one key,
    // and Qt would then activate neither of them normally.
    if (slot) {
        button->setShortcut(key);
        connect(button, &QAbstractButton::clicked, this, slot);
    }
    // The cast holds because initToolBar() gives the strip a QVBoxLayout before it adds a tool.
    auto *layout = static_cast<QVBoxLayout *>(m_toolStrip->layout());
    layout->addWidget(button);
    layout->addSpacing(SpaceBelow);
}

void EdbEditorPreview::initStyles()
{
    m_penStyle = new ToolStyle(FontBoxInRoom::Pen, this);
    m_penStyle->box()->setObjectName(QStringLiteral("m_penFontBox"));
    m_penStyle->picker()->setObjectName(QStringLiteral("m_penColorPicker"));
    // Reset before the signals are connected, so that filling the box does not already switch the
    // board to the pen. The text style below follows the same order.
    m_penStyle->reset(FirstPenSize);
    // Size and line style go straight to the slot that reads the box. Shape and colour take a
    // detour, because the style has to be updated first.
    connect(m_penStyle->box(), &FontBoxInRoom::lineStyleChange, this, &EdbEditorPreview::penBtnSlot);
    connect(m_penStyle->box(), &FontBoxInRoom::sizeChanged, this, &EdbEditorPreview::penBtnSlot);
    connect(m_penStyle->box(), &FontBoxInRoom::shapeChanged, this, &EdbEditorPreview::onChalkShapeTypeChange);
    connect(m_penStyle->box(), &FontBoxInRoom::colorChanged, this, &EdbEditorPreview::onChalkPenColorChange);
    connect(m_penStyle->picker(), &KvoColorPickerWidget::colorFinish, this,
        &EdbEditorPreview::onColorPenPickFinsh);

    m_textStyle = new ToolStyle(FontBoxInRoom::Text, this);
    m_textStyle->box()->setObjectName(QStringLiteral("FontBoxTextWidget"));
    m_textStyle->reset(FirstTextSize);
    connect(m_textStyle->box(), &FontBoxInRoom::sizeChanged, this, &EdbEditorPreview::textBtnSlot);
    connect(m_textStyle->box(), &FontBoxInRoom::colorChanged, this, &EdbEditorPreview::onTextColorChange);
    connect(m_textStyle->picker(), &KvoColorPickerWidget::colorFinish, this,
        &EdbEditorPreview::onColorTextPickFinsh);

    m_rubberSelectWidget = new RubberSelectWidgetNormal(RubberSelectWidgetNormal::rememberedType(), this);
    connect(m_rubberSelectWidget, &RubberSelectWidgetNormal::rubberChanged, this,
        &EdbEditorPreview::eraserSateChange);

    addToolPopup(m_penBtn, m_penStyle->box(), 5, 30, m_penStyle->picker());
    addToolPopup(m_textBtn, m_textStyle->box(), 5, 20, m_textStyle->picker());
    addToolPopup(eraserBtn, m_rubberSelectWidget, 5, 25);
    // When a style box closes, its style goes back to what was remembered. The eraser widget and
    // the menus match neither box and need nothing.
    connect(m_popups, &ToolPopups::closed, this, [this](QWidget *popup) {
        for (ToolStyle *style : {m_penStyle, m_textStyle}) {
            if (popup == style->box())
                style->showRemembered();
        }
    });
}

void EdbEditorPreview::initToolMenus()
{
    KvoMenu *selection = newToolMenu(KvoMenu::DarkBesideTools);
    selection->addAction(trId("ID_FrameSelection"), this, &EdbEditorPreview::frameSelectBtnSlot);
    selection->addAction(trId("ID_FreeSelection"), this, &EdbEditorPreview::freeSelectBtnSlot);
    addToolPopup(selectBtnLasso, selection->carpace(this), 5, 0);

    KvoMenu *pictures = newToolMenu(KvoMenu::Dark);
    pictures->addAction(trId("ID_Edb_Screenshot"), this, &EdbEditorPreview::onMenuShot);
    pictures->addAction(trId("ID_ScreenshotHide"), this, &EdbEditorPreview::onMenuShotWithHide);
    pictures->addSeparator();
    pictures->addAction(trId("ID_Edb_UploadByQRC"), this, &EdbEditorPreview::onMenuUploadImageByQrCode);
    pictures->addAction(
        trId("ID_EdbEditorPreview_OpenLocalImage"), this, &EdbEditorPreview::onMenuOpenLocalImage);
    // The negative gap lets this menu overlap its button by 5 pixels.
    addToolPopup(m_shotBtn, pictures->carpace(this), -5, 30);
}

// Left of its tool, `gap` pixels away. The popup's middle comes `drop` pixels below the top of the tool.
void EdbEditorPreview::addToolPopup(QWidget *tool, QWidget *popup, int gap, int drop, QWidget *companion)
{
    constexpr int Reach = 30;
    popup->adjustSize();
    // Worked out anew at each placing, so it follows a moved tool or a resized window. A tool at y
    // = 300 with a popup 200 high and a drop of 30 gives top 230 and middle 330. In a window 400
    // high the top moves up to 200, so that the popup fits; one higher than the window starts at
    // 0.
    const auto place = [this, tool, popup, gap, drop] {
        const QPoint corner = tool->mapTo(this, QPoint());
        const int top = qMin(corner.y() - popup->height() / 2 + drop, height() - popup->height());
        return QPoint(corner.x() - popup->width() - gap, qMax(0, top));
    };
    // With a companion, such as the colour picker, the popup gets 30 pixels of reach, so that the
    // pointer can cross the space between the two without closing them.
    m_popups->add({tool, popup, place, companion, companion ? Reach : 0});
}

// --- Selection

void EdbEditorPreview::selectBtnSlot()
{
    // The button itself takes up the kind of selection used last; the two menu entries choose one.
    takeSelection(m_isLassoSelect);
}

void EdbEditorPreview::frameSelectBtnSlot()
{
    takeSelection(false);
}

void EdbEditorPreview::freeSelectBtnSlot()
{
    takeSelection(true);
}

void EdbEditorPreview::takeSelection(bool isLasso)
{
    m_isLassoSelect = isLasso;
    selectBtnLasso->setProperty("clsName", isLasso ? QStringLiteral("lasso") : QString(""));
    // Checked by hand, because the call may come from the menu and not from a click. setChecked()
    // emits no clicked(), so the slot is not entered again.
    selectBtnLasso->setChecked(true);
    // A style sheet does not follow a changed property by itself, so the new picture needs this.
    repolish(selectBtnLasso);
    m_edbView->setBoardTool(BoardToolBase(isLasso ? Board::LassoSelection : Board::FrameSelection));
}

void EdbEditorPreview::deleteBtnSlot()
{
    m_edbView->deleteSelection();
}

// --- Pen

void EdbEditorPreview::resetPenTool()
{
    m_penStyle->reset(FirstPenSize);
    penBtnSlot();
}

// The common end of the pen's choices: it remembers what the box shows, makes the board's tool
// from it and repeats colour, line and shape on the button.
void EdbEditorPreview::penBtnSlot()
{
    m_penStyle->remember();
    const FontBoxInRoom *box = m_penStyle->box();
    m_edbView->setBoardTool(BoardToolPen(
        box->getSelectedShape(), box->getSelectedSize(), box->getSelectedColor(), box->getLineStyle()));

    m_penBtn->setChecked(true);
    m_penBtn->setNeedColor(box->getSelectedColor());
    m_penBtn->setLineStyle(box->getLineStyle());
    m_penBtn->setLineType(box->getSelectedShape());
}

void EdbEditorPreview::onChalkShapeTypeChange()
{
    // The box is brought up to date first, because penBtnSlot() remembers and uses whatever it
    // shows by then.
    m_penStyle->showRemembered();
    penBtnSlot();
}

void EdbEditorPreview::onChalkPenColorChange(int id)
{
    m_penStyle->onColorPressed(id);
    penBtnSlot();
}

void EdbEditorPreview::onColorPenPickFinsh(QColor color)
{
    // A colour that arrives when the box is hidden and another tool is in use is dropped.
    // Otherwise a late answer from the picker would take the user from the eraser back to the pen.
    if (!m_penStyle->box()->isVisible() && !m_penBtn->isChecked())
        return;
    m_penStyle->setFreeColor(color);
    penBtnSlot();
}

void EdbEditorPreview::onBoardToolNewChanged(bool)
{
    // The board may change to the pen without the button. Checking it emits no clicked(), so the
    // tool is not set a second time.
    if (m_edbView->paintMode() == Board::Pen)
        m_penBtn->setChecked(true);
}

// --- Eraser and text

void EdbEditorPreview::eraserBtnSlot()
{
    eraserSateChange(m_rubberSelectWidget->getRubberType());
}

// Reached from the button with the current type and from the popup with a new one; `type` must be
// a value of EraserType, as the cast does not check it.
void EdbEditorPreview::eraserSateChange(int type)
{
    eraserBtn->setChecked(true);
    m_edbView->setBoardTool(BoardToolEraser(static_cast<BoardToolType::EraserType>(type)));
}

// Works like penBtnSlot(): remember first, then build the tool from the box.
void EdbEditorPreview::textBtnSlot()
{
    m_textStyle->remember();
    m_textBtn->setChecked(true);
    m_edbView->setBoardTool(
        BoardToolText(m_textStyle->box()->getSelectedSize(), m_textStyle->box()->getSelectedColor()));
}

void EdbEditorPreview::onTextColorChange(int id)
{
    m_textStyle->onColorPressed(id);
    textBtnSlot();
}

void EdbEditorPreview::onColorTextPickFinsh(QColor color)
{
    // The same guard as for the pen: a late colour must not switch the board to text.
    if (!m_textStyle->box()->isVisible() && !m_textBtn->isChecked())
        return;
    m_textStyle->setFreeColor(color);
    textBtnSlot();
}
