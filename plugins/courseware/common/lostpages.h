#pragma once

#include <QString>
#include <QWidget>

// A lost connection closes all windows of the class and brings them back. A page on which somebody works
// waits meanwhile, with all that he has typed, for the window that comes in place of its old one.
namespace LostPages {

// Before any page is kept: where this member is typing. He goes on there once its page has a window again.
void rememberFocus(QWidget *focused);

void keep(const QString &fileId, QWidget *page); // until the class is complete again
QWidget *take(const QString &fileId, const QMetaObject &type);

template <class Page>
Page *take(const QString &fileId) // null when there is none
{
    return static_cast<Page *>(take(fileId, Page::staticMetaObject));
}

} // namespace LostPages
