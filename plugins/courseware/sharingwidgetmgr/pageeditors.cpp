/*
 * Finds which page an image editor belongs to, and uses that link in both directions: to close
 * editors with their page, and to unmask the page and hand it the pictures when an editor closes.
 * The link isn't stored here but worked out at each call, from the requester that the editor names
 * or else from its window id. It therefore holds only while both windows can be found.
 */
#include "pageeditors.h"

#include "common/textid.h"
#include "common/windowids.h"
#include "HomeworkImageEditor/homeworkimageeditorwidget.h"
#include "sharingwidgetmgr.h"

#include <KvoBase/opaquecommonpod.h>
#include <KvoUtils/bizutils.h>

PageEditors::PageEditors(SharingWidgetMgr *manager, const WindowStack &windows)
    : m_manager(manager)
    , m_windows(windows)
{ }

SharingWidget *PageEditors::requesterOf(const SharingWidget *editor) const
{
    // A named requester settles it, even when that page can't be found: the guesses by id below
    // are for editors that name none.
    if (!editor->requester().isEmpty())
        return m_manager->findAlsoAwaited(editor->requester());

    // Another member's: that member's page and this one have the same window.
    const QString editorId = editor->fileId();
    // The order of the list is the order of preference. With both an exam and a test paper open,
    // an exam image belongs to the exam.
    const auto firstOf = [this](std::initializer_list<QLatin1String> pages) {
        SharingWidget *window = nullptr;
        for (auto page = pages.begin(); !window && page != pages.end(); ++page)
            window = m_manager->getSharingWidget(*page);
        return window;
    };

    if (editorId == WindowIds::HomeworkImage)
        return m_manager->getSharingWidget(WindowIds::Homework);
    if (editorId == WindowIds::StudyActivityImage)
        return firstOf({WindowIds::StudyActivity, WindowIds::Exam});
    if (editorId == WindowIds::ExamImage)
        return firstOf({WindowIds::Exam, WindowIds::TestPaper, WindowIds::ExamResource});
    if (editorId == WindowIds::StudyActivityExamImage)
        return m_manager->getSharingWidget(WindowIds::StudyActivity);
    if (editorId == BizUtils::formatNotShareOverMoleFileId(WindowIds::StudyActivityImage)
        || editorId == BizUtils::formatNotShareOverMoleFileId(WindowIds::HomeworkImage)
        || editorId.contains(QLatin1String("homework-PC")))
        return firstOf({WindowIds::Homework, WindowIds::StudyActivity});
    return nullptr;
}

SharingWidget *PageEditors::editorOf(const SharingWidget &page) const
{
    for (SharingWidget *window : m_windows.windows()) {
        // Windows are compared by address, so an editor whose page can't be found, giving null,
        // matches no page.
        if (qobject_cast<ImageEditorBase *>(window) && requesterOf(window) == &page)
            return window;
    }
    return nullptr;
}

// They may still have something for it.
void PageEditors::closeEditorsOf(const SharingWidget &page, WindowSurroundings::PageEnd end) const
{
    const auto close = [&](SharingWidget *window) {
        const QString requester = window->requester();
        // An editor that names no requester goes only when the page was closed here and
        // requesterOf leads to it. A window that names this page goes at any end, whether it is an
        // image editor or not.
        const bool isOthers
            = end == WindowSurroundings::ClosedHere && qobject_cast<ImageEditorBase *>(window);
        if (requester.isEmpty() ? !isOthers || requesterOf(window) != &page : requester != page.fileId())
            return;
        if (end != WindowSurroundings::EndOfClass)
            window->closeForClass(SharingWidget::Decided); // whoever closes the page has decided
        // closeForClass may already have taken the window off the stack, so only one that is still
        // there is closed here.
        if (m_windows.contains(window))
            m_manager->onCloseWidget(window, false);
    };
    m_windows.forEach(close, WindowStack::FromTop);
}

bool PageEditors::asksToCloseEditorsOf(const SharingWidget &page) const
{
    SharingWidget *editor = editorOf(page);
    if (!editor)
        return false;
    // Only the first editor found gets the notice. True tells the caller that one is still open;
    // nothing has been closed yet.
    editor->closeNoticeWhileMaskedByOther(
        QSharedPointer<OpaqueCommonPod>::create(trId("ID_InRoom_LMS_CloseImgFirst")));
    return true;
}

void PageEditors::unmaskRequester(SharingWidget *editor) const
{
    static const QStringList examImages = {WindowIds::ExamImage, WindowIds::OwnExamImage,
        WindowIds::SingleExamImage, WindowIds::OwnStudyActivityExamImage, WindowIds::StudyActivityExamImage};

    // This comes before the search for the page, so the exam's mask goes even when the requester
    // is no longer open.
    if (examImages.contains(editor->fileId()))
        m_manager->hideExamAllWidgetMaskWidget();
    SharingWidget *page = requesterOf(editor);
    if (!page)
        return;
    page->enableMasKShow(false, {});
    // The pictures go back before updateWhiteBoardVisible, so the page updates its board with them
    // already in place.
    returnHomeworkImages(editor);
    page->updateWhiteBoardVisible();
}

void PageEditors::returnHomeworkImages(SharingWidget *window) const
{
    auto *editor = qobject_cast<HomeworkImageEditorWidget *>(window);
    SharingWidget *page = editor ? requesterOf(window) : nullptr;
    // The page is asked last, so it gets the list only from an editor that may edit and has
    // changes. onTaken follows only if the page accepted them.
    if (page && editor->isEnableEdit() && editor->isImageListChanged()
        && page->refreshHomeworkImageArray(editor->getImageList(), editor->context()))
        editor->onTaken();
}
