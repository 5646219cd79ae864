#pragma once

#include <QObject>
#include <QPointer>

#include <functional>

class QCefWebView;
namespace KvoPainterBase {
class KvoPainter;
}

// Whose is a press on a page that has a board over it: the board's while a drawing tool is in hand, else the
// page's. Follows the board's tool, and looks again at each press and touch.
class BoardInputRouter final : public QObject
{
    Q_OBJECT

public:
    BoardInputRouter(KvoPainterBase::KvoPainter *board, QObject *parent);

    // Null: the page can't be operated here, as for members who only watch it.
    void setPage(QCefWebView *page);
    // Where the page takes fingers even with a tool in hand. In global coordinates.
    void setAlwaysOfPage(std::function<bool(const QPoint &globalPos)> test)
    {
        m_isAlwaysOfPage = std::move(test);
    }

    bool isForPage() const; // no tool is in hand

signals:
    void routed(bool toPage); // a tool was taken up or put down

private:
    void route();
    void routeTouch(const QPoint &globalPos);
    void letThrough(bool through);

    const QPointer<KvoPainterBase::KvoPainter> m_board;
    QPointer<QCefWebView> m_page;
    std::function<bool(const QPoint &)> m_isAlwaysOfPage;
};
