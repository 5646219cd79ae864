#pragma once

#include <QListView>

// The list of page numbers that pops up from a page indicator. As high as its pages need, up to a limit. A
// window of its own above all others, so its place is one on the screen.
class KvoCoursewarePageListView final : public QListView
{
    Q_OBJECT

public:
    explicit KvoCoursewarePageListView(QWidget *parent);

    void initPages(int count);
    void setCurrentPage(int row); // from 0
    void setWidgetWidth(int width); // that of the page indicator, over which the list stands out

signals:
    void signalPageIndexClicked(QModelIndex index); // displays the page number, from 1

protected:
    void showEvent(QShowEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;
};
