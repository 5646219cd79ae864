#pragma once

#include <QWidget>

class QVBoxLayout;

// Tells once, over a window, what fingers can do in it. Only for who works with a touch screen and has not
// seen the guide of that kind of window yet. It covers its parent and goes with a press.
class KvoGestureGuideWidget final : public QWidget
{
    Q_OBJECT

public:
    enum Type {
        Document = 1,
        Slides = 2,
        Audio = 3,
        Video = 4,
        WebPage = 5,
        Image = 10,
        Phone = 11,
        Casting = 12,
        Extended = 14,
    };

    KvoGestureGuideWidget(int type, QWidget *parent);

    static bool needShow(int type);
    static KvoGestureGuideWidget *createIfNeedShow(int type, QWidget *parent); // null: no guide is due

    void setShrinkedMargin(const QMargins &margin); // of the parent that stays free around it
    void setBottomHeight(int height); // the same, below only: for the client
    void updateGeometry(const QSize &parentSize);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *) override { } // else the window would be dragged, and miss the release
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    const int m_type;
    QMargins m_margin;
    int m_bottomHeight = 0;
};
