/*
 * Turns pages by calling the handlers that a window has for the pen's buttons, or its
 * onTurnToPage. Each function first asks whether the window can do this at all and then whether
 * this member may, so that the reason fits the first obstacle. Refusals go through one helper that
 * fills in the text and returns false.
 */
#include "pageturns.h"

#include "common/textid.h"
#include "sharingwidget/sharingwidget.h"
#include "windowfactory.h"

#include <cstdlib>

namespace {

bool refuse(QString &reason, const char *textId)
{
    reason = trId(textId);
    return false;
}

bool mayTurn(SharingWidget *window, QString &reason)
{
    return window->mayTurnPages() || refuse(reason, "ID_VoiceAI_PermissionDenied");
}

} // namespace

bool PageTurns::turn(SharingWidget *window, int pages, QString &reason)
{
    if (!WindowFactory::kindOf(window->getWidgetType()).traits.testFlag(WindowKind::Paged))
        return refuse(reason, "ID_VoiceAI_DoNotSupportTurnPage");
    if (!mayTurn(window, reason))
        return false;

    const bool forward = pages > 0;
    // For -3 the back handler runs three times. For 0 the loop is skipped and the result is true.
    for (int left = std::abs(pages); left > 0; --left) {
        if (window->isSlideKind()) // the whole slide, not one animation
            forward ? window->onPenPageDownButtonDblClicked() : window->onPenPageUpButtonDblClicked();
        else
            forward ? window->onPenPageDownButtonClicked() : window->onPenPageUpButtonClicked();
    }
    return true;
}

bool PageTurns::turnStep(SharingWidget *window, bool forward, QString &reason)
{
    // Other windows have no single steps: nothing happens, and that isn't a refusal.
    if (!window->isSlideKind())
        return true;
    if (!mayTurn(window, reason))
        return false;
    forward ? window->onPenPageDownButtonClicked() : window->onPenPageUpButtonClicked();
    return true;
}

bool PageTurns::turnTo(SharingWidget *window, int page, QString &reason)
{
    int pageCount = 0;
    if (!window->isSupportPageOperation(pageCount))
        return refuse(reason, "ID_VoiceAI_DoNotSupportTurnPage");
    if (!mayTurn(window, reason))
        return false;
    // Pages count from 1 here and from 0 in the window. Of 10 pages, 3 becomes index 2, and -1 or
    // -5 becomes 9. For 0 or 11 nothing turns, and the text names the 10.
    if (page == 0 || page > pageCount)
        reason = trId("ID_VoiceAI_MaxPageTip").arg(pageCount);
    else
        window->onTurnToPage((page < 0 ? pageCount : page) - 1);
    return true;
}
