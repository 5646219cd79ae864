#pragma once

#include <QWidget>

class Posters;
class QLabel;
class QTabBar;
class QToolButton;

// Above the class's board while something hangs on it: what there is, and its pages.
class PosterBar final : public QWidget
{
    Q_OBJECT

public:
    // It grows with the classroom: the board below it has the same part of each.
    static int heightFor(int width) { return qMax(24, width * 36 / 1280); }

    explicit PosterBar(QWidget *parent = nullptr);

    void setPosters(const Posters &posters);
    void setPage(double page, int count); // as KvoXPainter counts
    void setFixed(bool on); // nobody may draw on what shows
    void setOperable(bool on); // else it only tells

signals:
    void chosen(const QString &key); // empty: the board itself
    void removeRequested(const QString &key);
    void turned(int pages); // forward or back

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    int tabOf(const QString &key) const; // -1: there is none
    void addTab(const QString &key, const QString &name, const QString &toolTip);
    void updateRemoveButton(int tab);

    QTabBar *m_tabs;
    QWidget *m_pages;
    QLabel *m_fixed;
    QToolButton *m_previous;
    QLabel *m_pageNumber;
    QToolButton *m_next;
    bool m_isOperable = false;
};
