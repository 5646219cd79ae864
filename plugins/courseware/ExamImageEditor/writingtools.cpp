/*
 * Offers three checkable buttons that give one window its own board tool, starting with a red pen.
 * A click goes to the shared BoardTools, and its change signal in turn checks the button whose
 * mode the window now has, so the buttons also follow changes made elsewhere.
 */
#include "writingtools.h"

#include "common/textid.h"

#include <KvoPainter/boardtools.h>

#include <QButtonGroup>
#include <QHBoxLayout>
#include <QToolButton>

WritingTools::WritingTools(QWidget *window, QWidget *parent)
    : QWidget(parent)
{
    constexpr int PenWidth = 4; // logical units
    auto *row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 10, 0);
    row->setSpacing(10);

    auto *group = new QButtonGroup(this);
    BoardTools *tools = BoardTools::instance();
    const auto add = [=](const char *name, const char *toolTip, const BoardToolBase &tool) {
        auto *button = new QToolButton(this);
        button->setObjectName(QLatin1String(name));
        button->setToolTip(trId(toolTip));
        button->setFixedSize(22, 22);
        button->setCheckable(true);
        button->setFocusPolicy(Qt::NoFocus);
        row->addWidget(button);
        group->addButton(button);
        // Listens to clicked, not toggled: setChecked() below doesn't emit it, so following a
        // change doesn't set the tool again.
        connect(button, &QToolButton::clicked, this, [=] { tools->setOwnTool(window, tool); });
        connect(tools, &BoardTools::currentToolChanged, button, [=] { // also by those of the class
            if (tools->toolOn(window).mode == tool.mode)
                button->setChecked(true);
        });
    };
    const BoardToolPen pen(BoardToolType::FreeHand, PenWidth, Qt::red, BoardToolType::Solid);
    add("handBtn", "ID_ImageEditor_Hand", BoardToolBase());
    add("penBtn", "ID_ImageEditor_Pen", pen);
    add("eraserBtn", "ID_ImageEditor_Eraser", BoardToolEraser(BoardToolType::WholeStroke));
    // Comes last, when the buttons are connected, so that the change can check the pen's button.
    tools->setOwnTool(window, pen);
}
