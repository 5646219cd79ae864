#pragma once

#include "toolpopup.h"

class QButtonGroup;

// Colors for the ground of a board.
class BackgroundColorBox final : public ToolPopup
{
    Q_OBJECT

public:
    explicit BackgroundColorBox(QWidget *parent);

    void setColor(int index);
    // A board may have any color: one that isn't in the box leaves it without a choice.
    void setSelectedColor(const QColor &color);
    int getSelectedColor() const { return int(m_color); } // RGB, without alpha

signals:
    void colorChanged(int rgb);

private:
    QRgb m_color = 0;
    QButtonGroup *m_colors;
};
