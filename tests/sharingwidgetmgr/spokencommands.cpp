/*
 * Turns a phrase such as "next page" into the signal that the assistant or the presenter pen would
 * emit, and reports what came of it. The say command looks the phrase up in Commands, calls the
 * function found there and compares the window's state before and after. The spoken commands name
 * no window, so their functions ignore the one they get; those of the pen pass it on.
 */
#include <sharingwidget/sharingwidget.h>
#include <support/member/membercommand.h>

#include <KvoBase/aisignals.h>
#include <KvoUtils/skizzepentracker.h>

#include <QMap>
#include <QPointer>

namespace {

// What the assistant hears, or the presenter pen is told to do with a window.
using Carry = void (*)(SharingWidget *window, bool &ok, QString &answer);

template <CourseWareOP Operation>
void tell(SharingWidget *, bool &ok, QString &answer)
{
    emit AISignals::instance().controlCourseware(Operation, CourseWareType::Any, ok, answer);
}

// The 2 is sent with either operation; it is the page meant by "page 2".
template <CourseWareOP Operation>
void tellPages(SharingWidget *, bool &ok, QString &answer)
{
    emit AISignals::instance().controlCoursewareTurnPage(Operation, CourseWareType::Document, 2, ok, answer);
}

template <PlayerOP Operation>
void tellPlayer(SharingWidget *, bool &ok, QString &answer)
{
    emit AISignals::instance().controlPlayer(Operation, CourseWareType::Document, ok, answer);
}

// Of the tools each has a command of its own.
template <void (AISignals::*Control)(bool, bool &, QString &)>
void closeTool(SharingWidget *, bool &ok, QString &answer)
{
    (AISignals::instance().*Control)(false, ok, answer);
}

const QMap<QString, Carry> Commands = {
    {"next page", tellPages<CourseWareOP::NextPage>},
    {"page 2", tellPages<CourseWareOP::TurnToPage>},
    {"play", tellPlayer<PlayerOP::Play>},
    {"pause", tellPlayer<PlayerOP::Pause>},
    {"full screen", tell<CourseWareOP::FullScreen>},
    {"restore", tell<CourseWareOP::Restore>},
    {"minimise", tell<CourseWareOP::Minimize>},
    {"close", tell<CourseWareOP::Close>},
    {"close practice", closeTool<&AISignals::controlMultWebShare>},
    {"close code", closeTool<&AISignals::controlCodeEditor>},
    {"pen",
        [](SharingWidget *window, bool &ok, QString &answer) {
            emit SkizzePenTracker::instance()->coursewareTurnToNextPage(window, 1, ok, answer);
        }},
    {"right key",
        [](SharingWidget *window, bool &, QString &) {
            // The event lives on the stack, so receivers must be done with it when the emit
            // returns.
            QKeyEvent press(QEvent::KeyPress, Qt::Key_Right, Qt::NoModifier);
            emit SkizzePenTracker::instance()->coursewareWatchedKeyPressed(window, &press);
        }},
    {"pen button",
        [](SharingWidget *window, bool &, QString &) {
            emit SkizzePenTracker::instance()->coursewarePageDownClicked(window);
        }},
};

// The three flags are added as a byte each, so that minimising, maximising or closing counts as a
// change even if the saved status stays the same. A null window gives an empty array.
QByteArray stateOf(SharingWidget *window)
{
    return window ? window->saveStatusToByteArray(MOLE::Palette) + char(window->getMinimum())
            + char(window->isMaximum()) + char(window->hasClosed())
                  : QByteArray();
}

// "ok" and "answer" as the user gets them, and whether the window has "changed" at once.
const MemberCommand say("say", [](const QJsonObject &arguments) {
    // A command may delete the window. The QPointer is then null, the second state is empty, and
    // "changed" comes out true.
    const QPointer<SharingWidget> window = Member::sharedWindow(arguments);
    const QByteArray before = stateOf(window);
    // Stays true, with an empty answer, unless a receiver sets it; "right key" and "pen button" do
    // not pass it on at all.
    bool ok = true;
    QString answer;
    Commands.value(arguments.value("command").toString())(window, ok, answer);
    return QJsonObject{{"ok", ok}, {"answer", answer}, {"changed", stateOf(window) != before}};
});

} // namespace
