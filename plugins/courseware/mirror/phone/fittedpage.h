#pragma once

#include <QWidget>

// Shows a page that is only looked at. Where it has too little room, it is made smaller as a whole.
class FittedPage final : public QWidget
{
    Q_OBJECT

public:
    FittedPage(QWidget *page, QWidget *parent);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    void fit();

    QWidget *const m_page; // hidden while it is painted smaller
};
