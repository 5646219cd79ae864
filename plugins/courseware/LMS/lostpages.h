#pragma once

#include <QString>

class StudyActivityWidget;

// A lost connection closes all windows of the class and brings them back. A page on which somebody works
// waits meanwhile, with all that he has typed, for the window that comes in place of its old one.
namespace LostPages {

void keep(const QString &fileId, StudyActivityWidget *page); // until the class is complete again
StudyActivityWidget *take(const QString &fileId); // null when there is none

} // namespace LostPages
