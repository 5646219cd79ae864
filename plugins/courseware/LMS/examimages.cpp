/*
 * Searches the room's windows by file id, in the order given, and stops at the first that fits.
 * One search tells the user of a window that is open, the other finds the one that a certain page
 * has requested.
 */
#include "examimages.h"

#include "ExamImageEditor/examimageeditorwidget.h"
#include "imagewindows/imagesharewidget.h"

bool ExamImages::notice(
    const SurroundingsPointer &room, std::initializer_list<QLatin1String> fileIds, bool isFromBuffer)
{
    for (const QLatin1String fileId : fileIds) {
        SharingWidget *window = room->getSharingWidget(fileId);
        if (!window)
            continue;
        if (!window->getAuthority())
            return true; // he can't close it
        // A window of another kind gets no notice but still counts as open.
        if (auto *editor = qobject_cast<ExamImageEditorWidget *>(window))
            editor->showCloseImageFirstNotice(isFromBuffer);
        else if (auto *image = qobject_cast<ImageShareWidget *>(window))
            image->noticeCloseImageFirst(isFromBuffer);
        return true;
    }
    return false;
}

SharingWidget *ExamImages::openedBy(
    const QString &requester, const SurroundingsPointer &room, std::initializer_list<QLatin1String> fileIds)
{
    for (const QLatin1String fileId : fileIds) {
        SharingWidget *window = room->findAlsoAwaited(fileId);
        // A window that another page requested doesn't end the search; the next id is tried.
        if (window && window->requester() == requester)
            return window;
    }
    return nullptr;
}
