#pragma once

#include <QElapsedTimer>
#include <QObject>
#include <QPointer>
#include <QRect>

#include <functional>

class QCefWebView;
class QEvent;
class QMouseEvent;
class QWidget;

// A page that another member shows as a picture can be operated through that picture: the sender takes the
// mouse and the keys there, the receiver gives them to the page. Their owner carries the events over, and
// decides from which members they are taken.

class WindowShareEventSender final : public QObject
{
    Q_OBJECT

public:
    WindowShareEventSender(QWidget *shown, int, int); // becomes a child of the widget

    void SetTargetUID(quint64 uid) { m_targetUid = uid; } // 0: nobody's page is operated
    // Where the picture is in the widget; without it all of it.
    void setPictureRect(std::function<QRect()> rect) { m_pictureRect = std::move(rect); }

signals:
    void eventReady(const QByteArray &event);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void write(const QString &text); // at the page's cursor
    QPointF placeOf(const QPointF &pos) const; // 0 to 1 in both directions
    QPointF placeOf(const QMouseEvent &mouse);

    QWidget *const m_shown;
    quint64 m_targetUid = 0;
    std::function<QRect()> m_pictureRect;
    QElapsedTimer m_sinceMove;
    bool m_isHolding = false; // a button that was pressed on the picture
};

class WindowShareEventReceiver final : public QObject
{
    Q_OBJECT

public:
    WindowShareEventReceiver(QCefWebView *page, int);

    void replay(const QByteArray &event); // what is meant for another member, or makes no sense, does nothing

private:
    void insert(const QString &text); // at the page's cursor

    const QPointer<QCefWebView> m_page;
};
