#pragma once

#include <QWidget>

// Tells over a window that the file dropped into the class has been saved to the user's drive.
class DragTooTip final : public QWidget
{
    Q_OBJECT

public:
    explicit DragTooTip(QWidget *window);

protected:
    void paintEvent(QPaintEvent *event) override;
};
