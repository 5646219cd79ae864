#pragma once

#include <QString>

#include <initializer_list>

class SharingWidget;
class SurroundingsPointer;

// Windows with pictures, most of an exam, which a page has opened.
namespace ExamImages {

// Asks the user to close the first of them that is open, and brings it forward, if he may operate it. False:
// there is none. isFromBuffer: another member has restacked the windows, then they stay as they are.
bool notice(const SurroundingsPointer &room, std::initializer_list<QLatin1String> fileIds, bool isFromBuffer);

// The first of these editors that the page of the window "requester" has opened. Null: none.
SharingWidget *openedBy(
    const QString &requester, const SurroundingsPointer &room, std::initializer_list<QLatin1String> fileIds);

} // namespace ExamImages
