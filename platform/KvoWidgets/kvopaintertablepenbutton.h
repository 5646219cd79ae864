#pragma once

#include <KvoPainter/boardtoolbase.h>

#include <QToolButton>

// A button that shows a pen by what it draws.
class KvoPainterTablePenButton final : public QToolButton
{
    Q_OBJECT

public:
    explicit KvoPainterTablePenButton(QWidget *parent = nullptr);

    void setisEdbPreView(bool on); // with the pen at the end of its line
    void setNeedColor(const QColor &color);
    void setLineStyle(BoardToolType::LineStyle style);
    void setLineType(BoardToolType::ShapeType shape);
    void setLineWidth(int width); // pixels

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    BoardToolPen m_pen{BoardToolType::FreeHand, 3, Qt::white, BoardToolType::Solid};
    bool m_showsPen = false;
};
