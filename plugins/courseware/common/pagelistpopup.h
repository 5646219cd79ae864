#pragma once

#include <QObject>

class KvoCoursewarePageListView;
class QWidget;

// The list of page numbers that pops up over the page indicator of a window, and goes when the user presses
// elsewhere, when the window moves, changes its size or hides, and when somebody else may operate it.
class PageListPopup final : public QObject
{
    Q_OBJECT

public:
    PageListPopup(QWidget *indicator, QWidget *window);

    void setPageCount(int count);
    void toggle(int currentPage); // pages from 1
    void hide();

signals:
    void pageChosen(int page); // another than the current one

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void hideUnlessPressed(const QPoint &globalPos);

    QWidget *const m_indicator;
    KvoCoursewarePageListView *const m_list;
    int m_currentPage = 0;
};
