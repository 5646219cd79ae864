#pragma once

#include "toolpopup.h"

class QButtonGroup;

// Which eraser: one for whole strokes, or one of three sizes. It remembers the choice in the settings.
class RubberSelectWidgetNormal final : public ToolPopup
{
    Q_OBJECT

public:
    static int rememberedType();

    RubberSelectWidgetNormal(int type, QWidget *parent); // a BoardToolType::EraserType

    int getRubberType() const;

signals:
    void rubberChanged(int type);

private:
    QButtonGroup *m_types;
};
