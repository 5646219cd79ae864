#pragma once

#include <QLabel>

// Shows the page of a document on an extended screen to a member who can't turn pages.
class ExtenedPageSwitchUnable final : public QLabel
{
    Q_OBJECT

public:
    explicit ExtenedPageSwitchUnable(QWidget *parent);

    void setMinPage(int page);
    void setMaxPage(int page);
    void setCurrentPage(double page);

private:
    void showPage();

    int m_min = 0;
    int m_max = 0;
    int m_current = 0;
};
