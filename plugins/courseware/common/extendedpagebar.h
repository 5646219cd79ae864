#pragma once

#include <QObject>

class ExtenedPageSwitch;
class ExtenedPageSwitchUnable;

// The page switch that floats over a document on an extended screen. Everybody but the teacher of a class
// sees only the page number there, until the teacher lets the others read on their own.
class ExtendedPageBar final : public QObject
{
    Q_OBJECT

public:
    ExtendedPageBar(QWidget *form, QWidget *window); // lies over the form, and belongs to its window

    ExtenedPageSwitch *pageSwitch() const { return m_switch; }
    bool follows() const { return m_number; } // this member is in a class, and not its teacher
    void setFreeRead(bool isFree);
    void showPage(int page, int count); // from 1

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void place();

    QWidget *const m_form;
    ExtenedPageSwitch *const m_switch;
    ExtenedPageSwitchUnable *m_number = nullptr;
};
