#pragma once

#include <QObject>

class QScrollBar;

// Where a tall board is scrolled to, counted in pages from 0: at 2.5 the view begins in the middle of the
// third.
class BoardPages final : public QObject
{
    Q_OBJECT

public:
    explicit BoardPages(QScrollBar &scrollBar);

    double current() const { return m_current; }
    void turnTo(double page);

    // Around a change of size: the same place shows afterwards.
    void hold() { m_isHeld = true; }
    void release(double pageHeight); // pixels

signals:
    void currentChanged(double page);

private:
    void follow();

    QScrollBar &m_scrollBar;
    double m_pageHeight = 1;
    double m_current = 0;
    bool m_isHeld = false;
};
