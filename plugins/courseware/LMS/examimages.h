#pragma once

#include <QLatin1String>

#include <initializer_list>

class SurroundingsPointer;

// Windows with pictures of an exam, which a page has opened.
namespace ExamImages {

// Asks the user to close the first of them that is open, and brings it forward if he may operate it. False:
// there is none. isFromBuffer: another member has restacked the windows, then they stay as they are.
bool notice(const SurroundingsPointer &room, std::initializer_list<QLatin1String> fileIds, bool isFromBuffer);

// Whether the page of the window "requester" has opened one of them.
bool isOpenFor(
    const SurroundingsPointer &room, std::initializer_list<QLatin1String> fileIds, const QString &requester);

} // namespace ExamImages
