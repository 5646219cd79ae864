#pragma once

#include <QObject>

#include <functional>

class KvoCoursewarePageListView;
class QWidget;

// The list of page numbers that pops up over the page indicator of a window. It goes when the user presses
// elsewhere or turns pages by pen or voice, when the window moves, changes its size or hides, and when
// somebody else may operate it.
class PageListPopup final : public QObject
{
    Q_OBJECT

public:
    using CurrentPage = std::function<int()>; // from 1; others may turn it while the list is open
    PageListPopup(QWidget *indicator, const CurrentPage &currentPage, QWidget *window);

    void setPageCount(int count);
    void toggle();
    void hide();

signals:
    void pageChosen(int page); // another than the current one

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void hideUnlessPressed(const QPoint &globalPos);

    QWidget *const m_indicator;
    KvoCoursewarePageListView *const m_list;
    const CurrentPage m_currentPage;
};
