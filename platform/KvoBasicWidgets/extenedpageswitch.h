#pragma once

#include <QWidget>

class ExtenedPageSwitchUnable;
class QToolButton;

// Floats over a document on an extended screen: previous page, page number, next page. It only asks for
// pages.
class ExtenedPageSwitch final : public QWidget
{
    Q_OBJECT

public:
    explicit ExtenedPageSwitch(QWidget *parent);

    void setMinPage(int page);
    void setMaxPage(int page);
    void setCurrentPage(double page);
    void setStepwise() { m_isStepwise = true; } // pages have steps, so there may be some at both ends

signals:
    void prePageBtn();
    void nextPageBtn();

private:
    QToolButton *addButton(const QString &picture);
    void updateButtons();

    QToolButton *m_previous;
    ExtenedPageSwitchUnable *m_pages;
    QToolButton *m_next;
    int m_min = 0;
    int m_max = 0;
    int m_current = 0;
    bool m_isStepwise = false;
};
