#pragma once

#include <QWidget>

class QAbstractButton;
class QHBoxLayout;
class QPushButton;
class QToolButton;

// The controls of an image window. In an electronic classroom the frame of the window takes their layout,
// else they stand in a bar of their own below the picture.
class ImageToolBar final : public QWidget
{
    Q_OBJECT

public:
    enum Kind { Viewing, Editing };

    ImageToolBar(Kind kind, bool isElectronic, QWidget *window);

    // The controls in a row without a parent, once. Only in an electronic classroom.
    QHBoxLayout *takeRow();
    void fitInto(int windowWidth); // pixels; what a narrow frame has no room for hides

    void setScale(double scale);
    // One of the two shows: fitting the picture, or its original size.
    void setRestoreBtnVisible(bool visible);
    void setAuthority(bool authority);
    // On the right, where the bar keeps as much room as its left side takes.
    void setTools(QWidget *tools);

    // Null where the bar has none.
    QToolButton *switchBtn = nullptr; // changes the sides of the row
    QToolButton *adaptBtn;
    QToolButton *restoreBtn;
    QWidget *fitButtons; // holds the two
    QToolButton *scaleBtn;
    QToolButton *rotateBtn;
    QPushButton *saveBtn = nullptr; // hidden at first
    QPushButton *leftSwitchBtn = nullptr;
    QPushButton *rightSwitchBtn = nullptr;

private:
    void fillBar();
    void fillRow();
    QWidget *separator(const QSize &size);

    QHBoxLayout *m_row;
};
