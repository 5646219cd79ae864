#pragma once

#include <QObject>
#include <QPointer>

class BoardInputRouter;
class KvoWebView;
class QWidget;

// While one finger or a pen draws on the board over a page, two fingers scroll the page below it.
class FingerScroll final : public QObject
{
    Q_OBJECT

public:
    FingerScroll(QWidget *board, KvoWebView *page, BoardInputRouter *router);

private:
    void follow(bool toPage);
    void scroll(QObject *target, Qt::Orientation orientation, int movement);

    QWidget *const m_board;
    const QPointer<KvoWebView> m_page;
};
