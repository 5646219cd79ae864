#pragma once

#include <QWidget>

// A strip along an edge of its parent by which the parent can be made wider or narrower. The parent places
// it.
class BorderWidget final : public QWidget
{
    Q_OBJECT

public:
    enum Edge { Right = 8 };

    BorderWidget(int edge, QWidget *parent);

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;

private:
    int m_distance = 0; // from the pressed point to the parent's edge
};
