#pragma once

#include <KvoWidgets/fontboxinroom.h>

class KvoColorPickerWidget;

// The style box of a tool with its picker for free colors, and what was chosen there. Chalk has colors and a
// size of its own.
class ToolStyle final : public QObject
{
    Q_OBJECT

public:
    ToolStyle(FontBoxInRoom::Tool tool, QWidget *window);

    FontBoxInRoom *box() const { return m_box; }
    KvoColorPickerWidget *picker() const { return m_picker; }

    void reset(int size); // an index; with the first color and shape
    void remember(); // what the box shows is the choice now
    void showRemembered(); // as it was chosen for the shape in the box
    void onColorPressed(int id); // of the box: opens and closes the picker
    void setFreeColor(const QColor &color);

private:
    struct ToolColorState
    {
        QColor color = Qt::transparent;
        QColor moreColor = Qt::transparent;
        int size = 0;
    };

    ToolColorState &state();
    void openPicker();

    FontBoxInRoom *const m_box;
    KvoColorPickerWidget *const m_picker;
    ToolColorState m_state;
    ToolColorState m_chalkState;
};
