#pragma once

#include <QWidget>

// Hand, pen and eraser, for a window that the tools of a class don't reach. While it exists, its tool is that
// of all boards.
class WritingTools final : public QWidget
{
    Q_OBJECT

public:
    explicit WritingTools(QWidget *parent);
    ~WritingTools() override;
};
