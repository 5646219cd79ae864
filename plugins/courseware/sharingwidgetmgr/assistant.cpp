/*
 * Turns spoken commands into the actions of buttons on courseware windows. A command first picks
 * its target, mostly the topmost window of the wanted kind, then runs an action that checks
 * whether the member may do this and returns false if not. That false travels back through the
 * helpers to the public method, which reports it as a denied permission. Page turns go to
 * PageTurns instead, which writes its own message. Full screen is one state for all windows, read
 * from the classroom, while being minimised belongs to each window.
 */
#include "assistant.h"

#include "common/textid.h"
#include "pageturns.h"
#include "player.h"
#include "sharingwidget/sharingwidget.h"
#include "windowstack.h"

#include <KvoBase/aisignals.h>

#include <functional>

namespace {

void refuse(bool &suc, QString &errorMsg)
{
    suc = false;
    errorMsg = trId("ID_VoiceAI_PermissionDenied");
}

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
        // Document takes in audio and video only when the caller asks for it. Page turning
        // doesn't, as there is nothing to turn in them.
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

// Each does what a button would, so only while that may be pressed. False: it may not.

bool close(SharingWidget *window)
{
    if (!window->getEnableCloseBtn())
        return false;
    window->onCloseTriggered();
    return true;
}

bool minimise(SharingWidget *window)
{
    if (!window->isMinimizeEnabled())
        return false;
    window->onMinimizeTriggered();
    return true;
}

bool switchFullScreen(SharingWidget *window)
{
    // The trigger works as a toggle, entering and leaving alike, so callers look at the
    // classroom's state first.
    if (!window->getAuthority() || !window->canOperationWidget())
        return false;
    window->onFullScreenTriggered();
    return true;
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

bool Assistant::unfold(SharingWidget *window) const
{
    if (!window->isMinimizeEnabled())
        return false;
    m_classroom->clickCoursewareBtn(window->fileId());
    return true;
}

// A minimised window is unfolded first, and a refusal there ends it. If the classroom is in full
// screen already, nothing more is triggered, since the toggle would end it.
bool Assistant::showInFullScreen(SharingWidget *window) const
{
    if (window->getMinimum() && !unfold(window))
        return false;
    return m_classroom->getFullScreen() || switchFullScreen(window);
}

// Undoes one thing at a time: a minimised window is only unfolded and full screen stays as it is.
// A shown window leaves full screen, or counts as done when there is none.
bool Assistant::restore(SharingWidget *window) const
{
    if (window->getMinimum())
        return unfold(window);
    return !m_classroom->getFullScreen() || switchFullScreen(window);
}

// Walks from the top of the stack down and only collects minimised windows; they are clicked after
// the loop. So a refusal on the way leaves everything as it was. In full screen the first shown
// courseware window ends the walk: with minimised A over shown B over minimised C, B leaves full
// screen, A is unfolded and C isn't reached.
bool Assistant::restoreAll() const
{
    QStringList minimised;
    const QList<SharingWidget *> windows = m_windows.windows();
    for (auto window = windows.crbegin(); window != windows.crend(); ++window) {
        if (!(*window)->isCoursewareType())
            continue;
        if ((*window)->getMinimum()) {
            if (!(*window)->isMinimizeEnabled())
                return false;
            minimised.append((*window)->fileId());
        } else if (m_classroom->getFullScreen()) {
            if (!switchFullScreen(*window)) // the windows below appear with it
                return false;
            break;
        }
    }
    for (const QString &fileId : qAsConst(minimised))
        m_classroom->clickCoursewareBtn(fileId);
    return true;
}

// A refusal doesn't stop the round: the other matching windows are still acted on, and the result
// is false if at least one refused. With no match it is true.
template <class Test, class Act>
bool Assistant::forAll(Test test, Act act) const
{
    bool isDone = true;
    const auto actOnMatching = [&](SharingWidget *window) {
        if (test(window) && !act(window))
            isDone = false;
    };
    m_windows.forEach(actOnMatching, WindowStack::FromTop);
    return isDone;
}

// --- Courseware

void Assistant::onControlCourseware(CourseWareOP op, CourseWareType type, bool &suc, QString &errorMsg)
{
    // isOfType matches nothing for Any, so it has to become Document before the search.
    if (type == CourseWareType::Any)
        type = CourseWareType::Document;
    const auto isShown
        = [](SharingWidget *window) { return window->isCoursewareType() && !window->getMinimum(); };
    // Finding no window counts as done. Then suc and errorMsg keep what the caller put in, as they
    // do after success; only a refusal writes them.
    const auto actOn = [&](bool withMinimised, auto act) {
        SharingWidget *window = findWidgetByType(type, true, withMinimised);
        return !window || act(window);
    };

    bool isDone = true;
    switch (op) {
    case CourseWareOP::Close:
        isDone = actOn(false, ::close);
        break;
    case CourseWareOP::CloseAll:
        // Unlike Close, this also reaches minimised windows.
        isDone = forAll(std::mem_fn(&SharingWidget::isCoursewareType), ::close);
        break;
    case CourseWareOP::Minimize:
        isDone = actOn(false, minimise);
        break;
    case CourseWareOP::MinimizeAll:
        isDone = forAll(isShown, minimise);
        break;
    // Both come to the same, because full screen holds for all windows at once. Minimised ones are
    // searched too, as they can be unfolded on the way.
    case CourseWareOP::FullScreen:
    case CourseWareOP::FullScreenAll:
        isDone = actOn(true, [this](SharingWidget *window) { return showInFullScreen(window); });
        break;
    case CourseWareOP::Restore:
        isDone = actOn(true, [this](SharingWidget *window) { return restore(window); });
        break;
    case CourseWareOP::RestoreAll:
        isDone = restoreAll();
        break;
    default:
        break;
    }
    if (!isDone)
        refuse(suc, errorMsg);
}

void Assistant::onControlCoursewareTurnPage(
    CourseWareOP op, CourseWareType type, int pageNum, bool &suc, QString &errorMsg)
{
    // Only shown windows count, without audio and video. Any isn't turned into Document here, so
    // it finds nothing and ends in the message below.
    SharingWidget *window = findWidgetByType(type, false, false);
    if (!window) {
        suc = false;
        errorMsg = trId("ID_VoiceAI_NoFile");
        return;
    }

    suc = true;
    switch (op) {
    case CourseWareOP::TurnToPage:
        // A negative number must not get through, because -1 asks for the last page, as LastPage
        // does below. A spoken -1 becomes 0.
        suc = PageTurns::turnTo(window, qMax(0, pageNum), errorMsg);
        break;
    case CourseWareOP::FirstPage:
        suc = PageTurns::turnTo(window, 1, errorMsg);
        break;
    case CourseWareOP::LastPage:
        suc = PageTurns::turnTo(window, -1, errorMsg);
        break;
    case CourseWareOP::NextPage:
        suc = PageTurns::turn(window, 1, errorMsg);
        break;
    case CourseWareOP::PreviousPage:
        suc = PageTurns::turn(window, -1, errorMsg);
        break;
    default:
        break;
    }
}

void Assistant::onControlPptStep(bool forward, bool &suc, QString &errorMsg)
{
    // Without shown slides nothing happens and suc stays as the caller set it.
    SharingWidget *slides = findWidgetByType(CourseWareType::Slides, false, false);
    if (slides && !PageTurns::turnStep(slides, forward, errorMsg))
        suc = false;
}

// --- Players

void Assistant::onControlPlayer(PlayerOP op, CourseWareType type, bool &suc, QString &errorMsg)
{
    suc = true;
    if (op == PlayerOP::CloseAll) {
        if (!forAll(isMedia, ::close))
            refuse(suc, errorMsg);
        return;
    }

    // Only these two can do something with a minimised window; the others look among the shown
    // ones.
    const bool withMinimised = op == PlayerOP::FullScreen || op == PlayerOP::Restore;
    // Here Document means audio or video. findWidgetByType would also accept pages and texts for
    // it, and might pick one lying above the player.
    SharingWidget *window = type == CourseWareType::Document ? findAvFile(withMinimised)
                                                             : findWidgetByType(type, true, withMinimised);
    const bool isPlayOrPause = op == PlayerOP::Play || op == PlayerOP::Pause;
    auto *player = dynamic_cast<Player *>(window);
    // Closing, minimising and resizing work on any window found, but Play and Pause need a real
    // Player. This check is what lets the default branch below use the pointer for them.
    if (!window || (isPlayOrPause && !player)) {
        errorMsg = trId("ID_VoiceAI_NoAVFile");
        return;
    }

    bool isDone = true;
    switch (op) {
    case PlayerOP::Close:
        isDone = ::close(window);
        break;
    case PlayerOP::Minimize:
        isDone = minimise(window);
        break;
    case PlayerOP::FullScreen:
        isDone = showInFullScreen(window);
        break;
    case PlayerOP::Restore:
        isDone = restore(window);
        break;
    default:
        isDone = player->playOrPause(op == PlayerOP::Play);
        break;
    }
    if (!isDone)
        refuse(suc, errorMsg);
}
