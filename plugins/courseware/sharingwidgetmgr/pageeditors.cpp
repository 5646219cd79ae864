#include "pageeditors.h"

#include "common/textid.h"
#include "common/windowids.h"
#include "HomeworkImageEditor/homeworkimageeditorwidget.h"
#include "sharingwidgetmgr.h"

#include <KvoBase/opaquecommonpod.h>
#include <KvoPainter/boardtools.h>
#include <KvoUtils/bizutils.h>
#include <KvoUtils/skizzepentracker.h>

PageEditors::PageEditors(SharingWidgetMgr *manager, const WindowStack &windows)
    : m_manager(manager)
    , m_windows(windows)
{
    const SkizzePenTracker *tracker = SkizzePenTracker::instance();
    QObject::connect(tracker, &SkizzePenTracker::penActivedOn, manager,
        [this](const QWidget *window) { onActivated(window); });
    QObject::connect(tracker, &SkizzePenTracker::coursewarePressed, manager,
        [this](QWidget *window) { onPressed(window); });
}

SharingWidget *PageEditors::requesterOf(const SharingWidget *editor) const
{
    if (!editor->requester().isEmpty())
        return m_manager->findAlsoAwaited(editor->requester());

    // Another member's: that member's page and this one have the same window.
    const QString editorId = editor->fileId();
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
        const bool isOthers
            = end == WindowSurroundings::ClosedHere && qobject_cast<ImageEditorBase *>(window);
        if (requester.isEmpty() ? !isOthers || requesterOf(window) != &page : requester != page.fileId())
            return;
        if (end != WindowSurroundings::EndOfClass)
            window->closeForClass(SharingWidget::Decided); // whoever closes the page has decided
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
    editor->closeNoticeWhileMaskedByOther(
        QSharedPointer<OpaqueCommonPod>::create(trId("ID_InRoom_LMS_CloseImgFirst")));
    BoardTools::instance()->giveBackAfter(&page); // the user goes on writing on the picture
    return true;
}

// The tool in hand is for the pictures: it is put down while the user works on their page, unless the user
// chooses one there.
void PageEditors::onPressed(QWidget *window)
{
    auto *page = qobject_cast<SharingWidget *>(window);
    if (!page || page == m_pressedPage || !editorOf(*page))
        return;
    m_pressedPage = page;
    m_hasPutToolDown = BoardTools::instance()->currentTool().mode != Board::Neutral;
    if (m_hasPutToolDown)
        page->putToolDown();
}

void PageEditors::onActivated(const QWidget *window)
{
    if (!m_pressedPage || !qobject_cast<const ImageEditorBase *>(window))
        return;
    if (m_hasPutToolDown)
        BoardTools::instance()->giveBackAfter(m_pressedPage);
    m_pressedPage = nullptr;
}

void PageEditors::takeToolUp(const SharingWidget *editor) const
{
    if (const SharingWidget *page = requesterOf(editor))
        BoardTools::instance()->giveBackAfter(page);
}

void PageEditors::unmaskRequester(SharingWidget *editor, bool isClosedHere) const
{
    static const QStringList examImages = {WindowIds::ExamImage, WindowIds::OwnExamImage,
        WindowIds::SingleExamImage, WindowIds::OwnStudyActivityExamImage, WindowIds::StudyActivityExamImage};

    if (examImages.contains(editor->fileId()))
        m_manager->hideExamAllWidgetMaskWidget();
    SharingWidget *page = requesterOf(editor);
    if (!page)
        return;
    page->enableMasKShow(false, {});
    if (isClosedHere || m_windows.isTopmost(editor)) // whoever wrote on it, too, presses on the page next
        page->putToolDown();
    returnHomeworkImages(editor);
    page->updateWhiteBoardVisible();
}

void PageEditors::returnHomeworkImages(SharingWidget *window) const
{
    auto *editor = qobject_cast<HomeworkImageEditorWidget *>(window);
    SharingWidget *page = editor ? requesterOf(window) : nullptr;
    if (page && editor->isEnableEdit() && editor->isImageListChanged()
        && page->refreshHomeworkImageArray(editor->getImageList(), editor->context()))
        editor->onTaken();
}
