#pragma once

#include <QWidget>

// Grey over a page, while its user writes on pictures that the page has given to an editor.
class PageMask final : public QWidget
{
    Q_OBJECT

public:
    explicit PageMask(QWidget *page); // which it covers when it shows

signals:
    void clicked();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void showEvent(QShowEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
};
