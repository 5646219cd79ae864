#pragma once

#include <QWidget>

// Hand, pen and eraser, for a window that the tools of a class don't reach.
class WritingTools final : public QWidget
{
    Q_OBJECT

public:
    WritingTools(QWidget *window, QWidget *parent);
};
