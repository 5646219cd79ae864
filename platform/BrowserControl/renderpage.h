#pragma once

#include <QPointer>
#include <QTouchEvent>
#include <QWidget>

class BrowserEngine;

// Stands before the browser's own widget, which comes late and changes with the site: boards, event filters
// and the focus hang on this one. Passes on all input it gets, the user's and what others send. A
// TouchEnd without fingers lifts those that are there.
class RenderPage final : public QWidget
{
    Q_OBJECT

public:
    explicit RenderPage(QWidget *view);

    void setEngine(BrowserEngine *engine); // null: the last one ends
    void followInputWidget();
    void setBackground(const QColor &color);

    void pushTouch(QEvent::Type type, const QList<QTouchEvent::TouchPoint> &points);
    void scroll(const QPointF &pos, const QPoint &angleDelta);
    void scrollPage(bool up); // by what is visible of it
    void passToView(QKeyEvent *event); // a key that the page has left over

signals:
    void painted();
    void pressed(); // by anybody, with the mouse, a finger or a key
    void resized();
    void zoomTurned(int steps); // Ctrl with the wheel

protected:
    bool event(QEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    void passFocusOn();
    QPoint globalPlaceOf(const QPoint &pos, const QEvent &event) const;
    QWidget *targetAt(const QPoint &globalPos) const;
    bool passMouse(const QMouseEvent &event);
    bool passWheel(const QWheelEvent &event);
    bool passTouch(const QTouchEvent &event);
    void liftFingers();
    bool passDrop(QEvent *event);
    bool takeFocus(const QFocusEvent &event);
    void giveFocus();
    bool takeKeyPress(const QKeyEvent &event);
    bool passEscape(const QKeyEvent &event);

    BrowserEngine *m_engine = nullptr;
    QPointer<QWidget> m_inputWidget;
    QTouchEvent m_lastTouch{QEvent::TouchCancel};
    QColor m_background = Qt::white;
    bool m_passesToView = false;
    bool m_awaitsWindow = false; // a popup is giving the keys back: the page hears of it once that has gone
};
