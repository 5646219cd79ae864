#include "membercommand.h"

#include <sharingwidget/sharingwidget.h>
#include <shell/classroomarea.h>
#include <shell/classroomwindow.h>
#include <shell/client.h>
#include <shell/extendedscreen.h>
#include <shell/restorebutton.h>
#include <shell/seatstrip.h>
#include <support/patience.h>
#include <support/relay.h>

#include <KvoCoreEngine/coreengine.h>
#include <LessonRoom/decoration.h>
#include <LinkEngine/model.h>

#include <QApplication>
#include <QEventLoop>
#include <QJsonArray>

namespace {

QJsonArray toJson(const QRect &rect)
{
    return {rect.x(), rect.y(), rect.width(), rect.height()};
}

// How much of the shared "window" a user sees, in percent: other windows of this member may cover it. Takes
// long: the display is asked for each point.
const MemberCommand visiblePart("visiblePart", [](const QJsonObject &arguments) {
    const QWidget *window = Member::sharedWindow(arguments);
    if (!window->isVisible())
        return 0;

    constexpr int Steps = 10;
    int seen = 0;
    for (int i = 0; i < Steps * Steps; ++i) {
        const QPoint point((i % Steps * 2 + 1) * window->width() / (2 * Steps),
            (i / Steps * 2 + 1) * window->height() / (2 * Steps));
        const QWidget *top = QApplication::widgetAt(window->mapToGlobal(point));
        if (top && (top == window || window->isAncestorOf(top)))
            ++seen;
    }
    return seen;
});

QJsonObject describe(const SharingWidget *window)
{
    const QWidget *area = Member::client().window().area();
    const QPoint corner = area->mapFromGlobal(window->mapToGlobal(QPoint(0, 0)));
    return {
        {QStringLiteral("id"), window->fileId()},
        {QStringLiteral("type"), window->getWidgetType()},
        {QStringLiteral("name"), window->filename()},
        {QStringLiteral("geometry"), toJson(QRect(corner, window->size()))}, // in the classroom area
        {QStringLiteral("area"), toJson(window->area())}, // reference units
        {QStringLiteral("zIndex"), qint64(window->zIndex())},
        {QStringLiteral("minimized"), window->getMinimum()},
        {QStringLiteral("maximized"), window->isMaximum()},
        {QStringLiteral("authority"), window->getAuthority()},
        {QStringLiteral("extended"), window->isExpansionScreen()},
    };
}

// All shared windows, the lowest first.
const MemberCommand windows("windows", [](const QJsonObject &) {
    QVector<const SharingWidget *> found;
    for (const QWidget *widget : QApplication::allWidgets()) {
        if (const auto *window = qobject_cast<const SharingWidget *>(widget))
            found.append(window);
    }
    const auto place = [](const SharingWidget *window) { // on the screen, where two have the same z-index
        const QObject *parent = window->parent();
        return parent ? parent->children().indexOf(const_cast<SharingWidget *>(window)) : -1;
    };
    std::sort(found.begin(), found.end(), [&place](const SharingWidget *a, const SharingWidget *b) {
        return a->zIndex() != b->zIndex() ? a->zIndex() < b->zIndex() : place(a) < place(b);
    });
    QJsonArray windows;
    for (const SharingWidget *window : qAsConst(found))
        windows.append(describe(window));
    return windows;
});

// The classes of all widgets that exist, shown or not, sorted. Without the seats: they follow the members.
const MemberCommand widgets("widgets", [](const QJsonObject &) {
    const QWidget *seats = Member::client().window().area()->seatStrip();
    QStringList classes;
    for (const QWidget *widget : QApplication::allWidgets()) {
        if (!seats->isAncestorOf(widget))
            classes.append(QString::fromLatin1(widget->metaObject()->className()));
    }
    classes.sort();
    return QJsonArray::fromStringList(classes);
});

const MemberCommand state("state", [](const QJsonObject &) {
    const ClassroomWindow &window = Member::client().window();
    QJsonObject state{{QStringLiteral("inClass"), window.isInClass()},
        {QStringLiteral("cloud"), KvoEngine::CoreEngine::instance()->webHost()}};
    const QPointer<Model> model = Model::getInstance();
    if (!model)
        return state;

    QJsonArray members;
    for (const quint64 uid : model->getOnlinePersons())
        members.append(qint64(uid));
    state.insert(QStringLiteral("userId"), qint64(Model::getLocalUserId()));
    state.insert(QStringLiteral("members"), members);
    state.insert(QStringLiteral("authority"), model->getCommandUserSettings()->isAuthorized(0));
    state.insert(QStringLiteral("classroom"), toJson(window.area()->boundingRect()));
    state.insert(QStringLiteral("fullScreen"), window.manager() && window.manager()->getFullScreen());
    if (const RestoreButton *button = window.courseware().restoreButton()) {
        state.insert(QStringLiteral("restoreButton"), button->isVisible());
        state.insert(QStringLiteral("coursewareCount"), button->coursewareCount());
    }
    if (const ExtendedScreen *screen = window.extendedScreen())
        state.insert(QStringLiteral("extendedPages"), screen->isVisible() ? screen->pageCount() : 0);
    return state;
});

// Which has filled a display of its own for a while.
const MemberCommand unplugExtendedScreen("unplugExtendedScreen", [](const QJsonObject &) {
    QWidget *window = Member::client().window().extendedScreen();
    window->showFullScreen();
    const auto isFilled = [&] { return window->size() == window->screen()->size(); };
    if (!waitUntil(isFilled))
        throw MemberError(QStringLiteral("it fills no display"));
    emit qGuiApp->screenRemoved(QGuiApplication::primaryScreen());
    return QJsonValue();
});

// "file" names a file of the cloud disk; or "entry" is one as the cloud lists it. "extended": on that screen.
const MemberCommand open("open", [](const QJsonObject &arguments) {
    const ClassroomWindow &window = Member::client().window();
    QJsonObject entry = arguments.value(QStringLiteral("entry")).toObject();
    const QJsonValue name = arguments.value(QStringLiteral("file"));
    const auto isListed = [&] {
        for (const QJsonValue &file : window.files()) {
            if (file.toObject().value(QStringLiteral("fileName")) == name)
                entry = file.toObject();
        }
        return !entry.isEmpty();
    };
    if (entry.isEmpty() && !waitUntil(isListed)) // the cloud is still being asked
        throw MemberError(QStringLiteral("the cloud disk has no such file"));
    window.courseware().open({entry}, 0,
        arguments.value(QStringLiteral("extended")).toBool() ? CoursewareHost::OnExtendedScreen
                                                             : CoursewareHost::InClass);
    return QJsonValue();
});

const MemberCommand fullScreen("fullScreen", [](const QJsonObject &arguments) {
    Member::client().window().manager()->setAllFullScreen(arguments.value(QStringLiteral("on")).toBool());
    return QJsonValue();
});

// Makes a classroom with a big touch screen of it. Before anything is opened.
const MemberCommand electronic("electronic", [](const QJsonObject &) {
    Decoration::setElectronicMode(true);
    Member::client().window().manager()->setIsElectronicMode(true);
    return QJsonValue();
});

const MemberCommand join("join", [](const QJsonObject &) {
    Member::client().window().joinClass();
    return QJsonValue();
});

const MemberCommand leave("leave", [](const QJsonObject &) {
    Member::client().window().leaveClass();
    return QJsonValue();
});

// Breaks the connection to the class, as a bad network does, and waits until the member is back; with "wait"
// false it doesn't.
const MemberCommand cut("cut", [](const QJsonObject &arguments) {
    QEventLoop outage;
    QObject::connect(Model::getInstance(), &Model::connectionChanged, &outage, [&outage](bool isConnected) {
        if (isConnected)
            outage.quit();
    });
    if (!cutConnection(ClassroomLink::addressOf(Member::client().options().session.room)))
        throw MemberError(QStringLiteral("there is no connection"));
    if (arguments.value(QStringLiteral("wait")).toBool(true))
        outage.exec();
    return QJsonValue();
});

// How many pictures of windows fly to the button that brings those back, or from there.
const MemberCommand flights("flights", [](const QJsonObject &) {
    return Member::client().window().findChildren<QWidget *>(QStringLiteral("flyingPicture")).size();
});

// Lets the member "user" operate the courseware, or with "on" false no longer.
const MemberCommand authorize("authorize", [](const QJsonObject &arguments) {
    const quint64 uid = arguments.value(QStringLiteral("user")).toVariant().toULongLong();
    const bool on = arguments.value(QStringLiteral("on")).toBool(true);
    const QPointer<Model> model = Model::getInstance();
    if (!model)
        throw MemberError(QStringLiteral("the member is in no class"));
    return model->getCommandUserSettings()->setAuthorized(uid, on);
});

// The classroom, or "widget".
const MemberCommand resize("resize", [](const QJsonObject &arguments) {
    QWidget *window = arguments.contains(QStringLiteral("widget")) ? Member::widget(arguments)
                                                                   : &Member::client().window();
    window->resize(
        arguments.value(QStringLiteral("width")).toInt(), arguments.value(QStringLiteral("height")).toInt());
    return QJsonValue();
});

} // namespace
