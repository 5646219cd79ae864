#include "writingtools.h"

#include "common/textid.h"

#include <KvoPainter/boardtools.h>

#include <QButtonGroup>
#include <QHBoxLayout>
#include <QToolButton>

WritingTools::WritingTools(QWidget *parent)
    : QWidget(parent)
    , m_toolOfClass(BoardTools::instance()->currentTool())
{
    constexpr int PenWidth = 4; // logical units
    auto *row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 10, 0);
    row->setSpacing(10);

    auto *group = new QButtonGroup(this);
    const auto add = [this, row, group](const char *name, const char *toolTip, const BoardToolBase &tool) {
        auto *button = new QToolButton(this);
        button->setObjectName(QLatin1String(name));
        button->setToolTip(trId(toolTip));
        button->setFixedSize(22, 22);
        button->setCheckable(true);
        button->setFocusPolicy(Qt::NoFocus);
        row->addWidget(button);
        group->addButton(button);
        connect(button, &QToolButton::toggled, this, [tool](bool isChosen) {
            if (isChosen)
                BoardTools::instance()->setCurrentTool(tool);
        });
        return button;
    };
    add("handBtn", "ID_ImageEditor_Hand", BoardToolBase());
    auto *pen = add("penBtn", "ID_ImageEditor_Pen",
        BoardToolPen(BoardToolType::FreeHand, PenWidth, Qt::red, BoardToolType::Solid));
    add("eraserBtn", "ID_ImageEditor_Eraser", BoardToolEraser(BoardToolType::WholeStroke));
    pen->setChecked(true);
}

WritingTools::~WritingTools()
{
    BoardTools::instance()->setCurrentTool(m_toolOfClass);
}
