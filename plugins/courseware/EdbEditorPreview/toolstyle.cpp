/*
 * Keeps two sets of color and size, one for chalk and one for the other shapes, and passes them
 * between the style box and the color picker. state() selects the set by the shape in the box, so
 * the shape has to be set before anything is remembered or shown.
 */
#include "toolstyle.h"

#include <KvoWidgets/kvocolorpickerwidget.h>

namespace {

constexpr int FirstColor = 4; // of the box

}

ToolStyle::ToolStyle(FontBoxInRoom::Tool tool, QWidget *window)
    : QObject(window)
    , m_box(new FontBoxInRoom(tool, window))
    , m_picker(new KvoColorPickerWidget(window))
{ }

ToolStyle::ToolColorState &ToolStyle::state()
{
    return m_box->getSelectedShape() == BoardToolType::Chalk ? m_chalkState : m_state;
}

void ToolStyle::reset(int size)
{
    m_box->setShape(BoardToolType::FreeHand);
    m_box->setSize(size);
    m_box->setColor(FirstColor);
    remember();
    // Chalk starts with the values of the first reset. Once it has a size other than 0, later
    // resets leave its choice alone.
    if (m_chalkState.size == 0)
        m_chalkState = m_state;
}

void ToolStyle::remember()
{
    state().color = m_box->getSelectedColor();
    state().size = m_box->getSelectedSize();
}

void ToolStyle::showRemembered()
{
    m_box->setSelectedColor(state().color);
    m_box->updataMorebuttonColor(state().moreColor);
    m_box->setSelectedSize(state().size);
}

void ToolStyle::onColorPressed(int id)
{
    // A second press on the same button closes the picker, as does a press on another color.
    if (id == FontBoxInRoom::MoreColors && !m_picker->isVisible())
        openPicker();
    else
        m_picker->hide();
}

void ToolStyle::openPicker()
{
    const QColor color = m_box->getSelectedColor();
    m_picker->setCurrentSeleteColor(color);
    m_box->updataMorebuttonColor(color);
    state().moreColor = color;

    constexpr int Gap = 5;
    const QPoint corner = m_box->geometry().bottomLeft();
    // Left of the box with their bottoms level: if the box's bottom left is (300, 499), a picker
    // of 200 x 150 goes to (95, 350). It never starts left of 0.
    m_picker->move(qMax(0, corner.x() - m_picker->width() - Gap), corner.y() + 1 - m_picker->height());
    m_picker->show();
    m_picker->raise();
}

void ToolStyle::setFreeColor(const QColor &color)
{
    state().moreColor = color;
    m_box->setSelectedColor(color);
    m_box->updataMorebuttonColor(color);
}
