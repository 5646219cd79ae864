/*
 * Gives the tests two commands for the member they run: one opens the mirror window, the other
 * tells in one word what it shows. The answer is worked out from the widgets themselves, so the
 * window must be open by then.
 */
#include <support/member/membercommand.h>

#include <mirror/guides/appleguidepage.h>
#include <mirror/phone/screenmirrorrecwidget.h>
#include <mirror/phone/screenmirrorsendwidget.h>
#include <sharingwidget/sharingwidget.h>
#include <shell/classroomwindow.h>
#include <shell/client.h>

#include <KvoUtils/ipptmgr.h>

namespace {

const MemberCommand openPhone("openPhone", [](const QJsonObject &) {
    Member::client().window().manager()->openMirrorWidget();
    return QJsonValue();
});

// "guide", "waiting", or the colour in the middle of the phone.
const MemberCommand phone("phone", [](const QJsonObject &) -> QJsonValue {
    const SharingWidget *window = Member::sharedWindow({{"window", "ScreenMirror"}});
    const auto *guide = window->findChild<AppleGuidePage *>();
    // The order matters: guide and waiting page come first, since a grab would give a colour for
    // them too.
    if (guide && guide->parentWidget()->isVisible())
        return "guide";
    const auto *watched = window->findChild<ScreenMirrorRecWidget *>();
    if (watched && !watched->isStarted())
        return "waiting";
    QWidget *page = watched ? const_cast<ScreenMirrorRecWidget *>(watched)
                            : static_cast<QWidget *>(window->findChild<ScreenMirrorSendWidget *>());
    if (!page)
        throw MemberError(QStringLiteral("the window has no page"));
    const QColor color = page->grab().toImage().pixelColor(page->rect().center());
    // Rounds to the nearest multiple of 17: 247 to 255 become 255, and 0 to 8 become 0, so a
    // slightly changed red is still #ff0000.
    const auto plain
        = [](int part) { return (part + 8) / 17 * 17; }; // the way through the class changes it a bit
    return QColor(plain(color.red()), plain(color.green()), plain(color.blue())).name();
});

} // namespace
