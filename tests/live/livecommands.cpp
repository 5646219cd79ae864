/*
 * Lets a test look into and steer the windows of a member's process: each MemberCommand pairs a
 * name with a function that takes a JSON object of arguments and gives a JSON value back. Where a
 * window is concerned the arguments choose it, and receiver() finds in it the widget that shows
 * the shared page.
 */
#include <support/member/colourclock.h>
#include <support/member/membercommand.h>

#include <livescreen/websharereceiverwidgetbase.h>
#include <sharingwidget/sharingwidget.h>

#include <QTest>

#include <sys/resource.h>

namespace {

WebShareReceiverWidgetBase *receiver(const QJsonObject &arguments)
{
    return Member::partOfWindow<WebShareReceiverWidgetBase>(arguments);
}

// The size of the picture that this member watches: [width, height]. "file": saves it.
const MemberCommand watchedPicture("watchedPicture", [](const QJsonObject &arguments) {
    const QRect place = receiver(arguments)->pictureRect();
    const QString file = arguments.value(QStringLiteral("file")).toString();
    if (!file.isEmpty())
        receiver(arguments)->playerWidget()->grab(place).save(file);
    return QJsonArray{place.width(), place.height()};
});

// To "width" and "height", as by dragging its edge.
const MemberCommand resizeWindow("resizeWindow", [](const QJsonObject &arguments) {
    Member::sharedWindow(arguments)->resize(
        arguments.value(QStringLiteral("width")).toInt(), arguments.value(QStringLiteral("height")).toInt());
    return QJsonValue();
});

// See ColourClock.
const MemberCommand watchedTimes("watchedTimes", [](const QJsonObject &arguments) {
    // One clock for the whole process, made by the first call. While it lives, later calls return
    // its times whatever window they name; once it is deleted the QPointer is null and the next
    // call makes another.
    static QPointer<ColourClock> clock;
    if (!clock) {
        const auto *receiver = Member::sharedWindow(arguments)->findChild<WebShareReceiverWidgetBase *>();
        clock = new ColourClock(receiver->playerWidget());
    }
    return clock->times;
});

// What this process has used: milliseconds.
const MemberCommand processorTime("processorTime", [](const QJsonObject &) {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    // User and system time together: 1 s and 500000 µs give 1000 + 500 = 1500.
    return double(usage.ru_utime.tv_sec + usage.ru_stime.tv_sec) * 1e3
        + double(usage.ru_utime.tv_usec + usage.ru_stime.tv_usec) / 1e3;
});

} // namespace
