#include "assistant.h"

#include "common/textid.h"
#include "player.h"
#include "sharingwidget/sharingwidget.h"
#include "windowstack.h"

#include <KvoBase/aisignals.h>

#include <functional>

namespace {

bool isMedia(const SharingWidget *window)
{
    return window->isAudioType() || window->isVideoType();
}

bool isOfType(const SharingWidget *window, CourseWareType type, bool withMedia)
{
    switch (type) {
    case CourseWareType::Any:
        return false; // who takes it for documents says so
    case CourseWareType::Document:
        return window->isDocumentType() || (withMedia && isMedia(window));
    case CourseWareType::Slides:
        return window->isPptType();
    case CourseWareType::Pdf:
        return window->isPdfType();
    case CourseWareType::Word:
        return window->isWordType();
    case CourseWareType::Epub:
        return window->isEpubType();
    case CourseWareType::Audio:
        return window->isAudioType();
    case CourseWareType::Video:
        return window->isVideoType();
    }
    return false;
}

// As their buttons do, so only while those may be pressed.
void close(SharingWidget *window)
{
    if (window->getEnableCloseBtn())
        window->onCloseTriggered();
}

void minimise(SharingWidget *window)
{
    if (window->isMinimizeEnabled())
        window->onMinimizeTriggered();
}

bool mayRestore(const SharingWidget *window)
{
    return window->getMinimum() && window->isMinimizeEnabled();
}

template <class Test, class Act>
void forEachFromTop(const WindowStack &windows, Test test, Act act)
{
    const auto actOnMatching = [&](SharingWidget *window) {
        if (test(window))
            act(window);
    };
    windows.forEach(actOnMatching, WindowStack::FromTop);
}

} // namespace

Assistant::Assistant(const WindowStack &windows, WindowSurroundings *classroom)
    : m_windows(windows)
    , m_classroom(classroom)
{ }

SharingWidget *Assistant::findWidgetByType(CourseWareType type, bool withMedia, bool withMinimised) const
{
    return m_windows.topmost([=](const SharingWidget *window) {
        return (withMinimised || !window->getMinimum()) && isOfType(window, type, withMedia);
    });
}

SharingWidget *Assistant::findAvFile(bool withMinimised) const
{
    return m_windows.topmost([=](const SharingWidget *window) {
        return (withMinimised || !window->getMinimum()) && isMedia(window);
    });
}

// --- Courseware

void Assistant::onControlCourseware(CourseWareOP op, CourseWareType type)
{
    if (type == CourseWareType::Any)
        type = CourseWareType::Document;
    const auto shown
        = [](SharingWidget *window) { return window->isCoursewareType() && !window->getMinimum(); };
    switch (op) {
    case CourseWareOP::Close:
        if (SharingWidget *window = findWidgetByType(type, true, false))
            ::close(window);
        break;
    case CourseWareOP::CloseAll:
        forEachFromTop(m_windows, std::mem_fn(&SharingWidget::isCoursewareType), ::close);
        break;
    case CourseWareOP::Minimize:
        if (SharingWidget *window = findWidgetByType(type, true, false))
            minimise(window);
        break;
    case CourseWareOP::MinimizeAll:
        forEachFromTop(m_windows, shown, minimise);
        break;
    case CourseWareOP::FullScreen:
    case CourseWareOP::FullScreenAll:
        showInFullScreen(findWidgetByType(type, true, true));
        break;
    case CourseWareOP::Restore:
        restore(findWidgetByType(type, true, true));
        break;
    case CourseWareOP::RestoreAll:
        restoreAll();
        break;
    default:
        break;
    }
}

void Assistant::showInFullScreen(SharingWidget *window)
{
    if (!window)
        return;
    if (mayRestore(window))
        m_classroom->clickCoursewareBtn(window->fileId());
    if (!m_classroom->getFullScreen())
        window->onFullScreenTriggered();
}

void Assistant::restore(SharingWidget *window)
{
    if (!window)
        return;
    if (mayRestore(window))
        m_classroom->clickCoursewareBtn(window->fileId());
    else if (m_classroom->getFullScreen() && !window->getMinimum())
        window->onFullScreenTriggered();
}

void Assistant::restoreAll()
{
    QStringList minimised;
    const QList<SharingWidget *> windows = m_windows.windows();
    for (auto window = windows.crbegin(); window != windows.crend(); ++window) {
        if (!(*window)->isCoursewareType())
            continue;
        if (mayRestore(*window)) {
            minimised.append((*window)->fileId());
        } else if (m_classroom->getFullScreen() && !(*window)->getMinimum()) {
            (*window)->onFullScreenTriggered(); // the windows below appear with it
            break;
        }
    }
    for (const QString &fileId : qAsConst(minimised))
        m_classroom->clickCoursewareBtn(fileId);
}

void Assistant::onControlCoursewareTurnPage(
    CourseWareOP op, CourseWareType type, int pageNum, bool &suc, QString &errorMsg)
{
    SharingWidget *window = findWidgetByType(type, false, false);
    suc = window;
    if (!window) {
        errorMsg = trId("ID_VoiceAI_NoFile");
        return;
    }

    int pageCount = 0;
    const bool namesPage
        = op == CourseWareOP::TurnToPage || op == CourseWareOP::FirstPage || op == CourseWareOP::LastPage;
    if (namesPage && !window->isSupportPageOperation(pageCount)) {
        suc = false;
        errorMsg = trId("ID_VoiceAI_DoNotSupportTurnPage");
        return;
    }

    switch (op) {
    case CourseWareOP::TurnToPage:
        if (pageNum <= pageCount)
            window->onTurnToPage(pageNum - 1);
        else
            errorMsg = trId("ID_VoiceAI_MaxPageTip").arg(pageCount);
        break;
    case CourseWareOP::FirstPage:
        window->onTurnToPage(0);
        break;
    case CourseWareOP::LastPage:
        window->onTurnToPage(pageCount - 1);
        break;
    case CourseWareOP::NextPage: // of slides a whole page, not one animation step
        window->isPptType() ? window->onPenPageDownButtonDblClicked() : window->onPenPageDownButtonClicked();
        break;
    case CourseWareOP::PreviousPage:
        window->isPptType() ? window->onPenPageUpButtonDblClicked() : window->onPenPageUpButtonClicked();
        break;
    default:
        break;
    }
}

void Assistant::onControlPptStep(bool forward)
{
    SharingWidget *slides = findWidgetByType(CourseWareType::Slides, false, false);
    if (slides)
        forward ? slides->onPenPageDownButtonClicked() : slides->onPenPageUpButtonClicked();
}

// --- Players

void Assistant::onControlPlayer(PlayerOP op, CourseWareType type, bool &suc, QString &errorMsg)
{
    suc = true;
    if (op == PlayerOP::CloseAll) {
        forEachFromTop(m_windows, isMedia, ::close);
        return;
    }

    const bool withMinimised = op == PlayerOP::FullScreen || op == PlayerOP::Restore;
    SharingWidget *window = type == CourseWareType::Document ? findAvFile(withMinimised)
                                                             : findWidgetByType(type, true, withMinimised);
    if (!window) {
        errorMsg = trId("ID_VoiceAI_NoAVFile");
        return;
    }

    switch (op) {
    case PlayerOP::Close:
        ::close(window);
        break;
    case PlayerOP::Minimize:
        minimise(window);
        break;
    case PlayerOP::FullScreen:
        showInFullScreen(window);
        break;
    case PlayerOP::Restore:
        restore(window);
        break;
    default:
        if (auto *player = dynamic_cast<Player *>(window))
            player->playOrPause(op == PlayerOP::Play);
        else
            errorMsg = trId("ID_VoiceAI_NoAVFile");
        break;
    }
}
