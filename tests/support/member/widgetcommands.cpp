#include "membercommand.h"

#include <shell/classroomwindow.h>
#include <shell/client.h>
#include <support/patience.h>
#include <support/widgetaudit.h>

#include <QAbstractButton>
#include <QApplication>
#include <QJsonArray>
#include <QLabel>
#include <QMenu>
#include <QMessageBox>
#include <QPointer>
#include <QScreen>
#include <QTest>
#include <QWindow>

#include <xcb/xcb.h>

#include <cstdlib>
#include <memory>

namespace {

QPoint toPoint(const QJsonValue &value, const QPoint &otherwise)
{
    const QJsonArray pair = value.toArray();
    return pair.size() == 2 ? QPoint(pair.at(0).toInt(), pair.at(1).toInt()) : otherwise;
}

// Input goes through the window, as from a real mouse: modal boxes block it, and it reaches what lies on top.
struct Target
{
    explicit Target(const QJsonObject &arguments)
        : widget(Member::widget(arguments))
        , window(widget->window()->windowHandle())
    {
        if (!widget->isVisible() || !window)
            throw MemberError(QStringLiteral("the widget is not on screen"));
    }

    // Where it was when others have closed it meanwhile.
    QPoint map(const QPoint &point)
    {
        if (widget && widget->window()->windowHandle() == window)
            corner = widget->mapTo(widget->window(), QPoint());
        return corner + point;
    }

    QPointer<QWidget> widget;
    QWindow *window;
    QPoint corner;
};

// "at": [x, y] in the widget, else its middle. "double": a double click. "right": with that button.
const MemberCommand click("click", [](const QJsonObject &arguments) {
    Target target(arguments);
    const QPoint point
        = target.map(toPoint(arguments.value(QStringLiteral("at")), target.widget->rect().center()));
    if (arguments.value(QStringLiteral("double")).toBool())
        QTest::mouseDClick(target.window, Qt::LeftButton, Qt::NoModifier, point);
    else
        QTest::mouseClick(target.window,
            arguments.value(QStringLiteral("right")).toBool() ? Qt::RightButton : Qt::LeftButton,
            Qt::NoModifier, point);
    return QJsonValue();
});

// Also one that another window covers.
const MemberCommand pushButton("pushButton", [](const QJsonObject &arguments) {
    auto *button = qobject_cast<QAbstractButton *>(Member::widget(arguments));
    if (!button)
        throw MemberError(QStringLiteral("the widget is no button"));
    button->click();
    return QJsonValue();
});

// "path": [[x, y], …] in the widget, from press to release. "held": the button stays down until the drag that
// says "goesOn".
const MemberCommand drag("drag", [](const QJsonObject &arguments) {
    Target target(arguments);
    const QJsonArray path = arguments.value(QStringLiteral("path")).toArray();
    if (path.size() < 2)
        throw MemberError(QStringLiteral("a drag needs two points"));

    const auto pointAt = [&](int i) { return target.map(toPoint(path.at(i), QPoint())); };
    if (!arguments.value(QStringLiteral("goesOn")).toBool())
        QTest::mousePress(target.window, Qt::LeftButton, Qt::NoModifier, pointAt(0));
    for (int i = 1; i < path.size(); ++i)
        QTest::mouseMove(target.window, pointAt(i));
    if (!arguments.value(QStringLiteral("held")).toBool())
        QTest::mouseRelease(target.window, Qt::LeftButton, Qt::NoModifier, pointAt(path.size() - 1));
    return QJsonValue();
});

// "text", or "key": a key sequence such as "PgDown".
const MemberCommand type("type", [](const QJsonObject &arguments) {
    const Target target(arguments);
    target.widget->setFocus();
    for (const QChar c : arguments.value(QStringLiteral("text")).toString())
        QTest::keyClick(target.widget, c.toLatin1());
    const QKeySequence key(arguments.value(QStringLiteral("key")).toString());
    if (!key.isEmpty())
        QTest::keyClick(target.widget, Qt::Key(key[0] & ~Qt::KeyboardModifierMask),
            Qt::KeyboardModifiers(key[0] & Qt::KeyboardModifierMask));
    return QJsonValue();
});

// "text", wherever the keyboard of his class writes. See "activate".
const MemberCommand keyboard("keyboard", [](const QJsonObject &arguments) {
    QWindow *window = Member::client().window().windowHandle();
    for (const QChar c : arguments.value(QStringLiteral("text")).toString())
        QTest::keyClick(window, c.toLatin1());
    return QJsonValue();
});

const MemberCommand read("read", [](const QJsonObject &arguments) {
    const QByteArray property = arguments.value(QStringLiteral("property")).toString().toLatin1();
    const QVariant value = Member::widget(arguments)->property(property);
    if (!value.isValid())
        throw MemberError(QStringLiteral("the widget has no such property"));
    return QJsonValue::fromVariant(value);
});

QString plain(QString text)
{
    return text.remove(QLatin1Char('&'));
}

// The modal box that stands open: its title, its texts and its buttons. Null without one.
const MemberCommand dialog("dialog", [](const QJsonObject &) -> QJsonValue {
    const QWidget *box = QApplication::activeModalWidget();
    if (!box)
        return QJsonValue();

    QJsonArray texts, buttons;
    for (const QLabel *label : box->findChildren<QLabel *>()) {
        if (!label->text().isEmpty())
            texts.append(label->text());
    }
    for (const QAbstractButton *button : box->findChildren<QAbstractButton *>()) {
        if (button->isVisible())
            buttons.append(plain(button->text()));
    }
    return QJsonObject{{QStringLiteral("title"), box->windowTitle()}, {QStringLiteral("texts"), texts},
        {QStringLiteral("buttons"), buttons}};
});

// Presses the "button" of that box, named by its text.
const MemberCommand press("press", [](const QJsonObject &arguments) {
    const QString name = arguments.value(QStringLiteral("button")).toString();
    const QWidget *box = QApplication::activeModalWidget();
    if (!box)
        throw MemberError(QStringLiteral("no modal box is open"));
    for (QAbstractButton *button : box->findChildren<QAbstractButton *>()) {
        if (button->isVisible() && plain(button->text()) == name) {
            button->click();
            return QJsonValue();
        }
    }
    throw MemberError(QStringLiteral("the box has no button \"%1\"").arg(name));
});

// Chooses the "entry" of the menu that stands open.
const MemberCommand choose("choose", [](const QJsonObject &arguments) {
    const QString name = arguments.value(QStringLiteral("entry")).toString();
    auto *menu = qobject_cast<QMenu *>(QApplication::activePopupWidget());
    if (!menu)
        throw MemberError(QStringLiteral("no menu is open"));
    for (QAction *action : menu->actions()) {
        if (plain(action->text()) != name || !action->isEnabled())
            continue;
        menu->close();
        action->trigger();
        return QJsonValue();
    }
    throw MemberError(QStringLiteral("the menu has no entry \"%1\" to choose").arg(name));
});

// To which the desktop gives the keys.
xcb_window_t windowWithKeys()
{
    using Atom = std::unique_ptr<xcb_intern_atom_reply_t, decltype(&free)>;
    using Value = std::unique_ptr<xcb_get_property_reply_t, decltype(&free)>;
    const std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> display(
        xcb_connect(nullptr, nullptr), xcb_disconnect);
    const QByteArray name = "_NET_ACTIVE_WINDOW";
    const Atom atom(
        xcb_intern_atom_reply(display.get(),
            xcb_intern_atom(display.get(), true, uint16_t(name.size()), name.constData()), nullptr),
        free);
    if (!atom)
        return XCB_WINDOW_NONE;
    const xcb_window_t desktop = xcb_setup_roots_iterator(xcb_get_setup(display.get())).data->root;
    const Value value(
        xcb_get_property_reply(display.get(),
            xcb_get_property(display.get(), false, desktop, atom->atom, XCB_ATOM_WINDOW, 0, 1), nullptr),
        free);
    const bool isThere = value && xcb_get_property_value_length(value.get()) == sizeof(xcb_window_t);
    return isThere ? *static_cast<xcb_window_t *>(xcb_get_property_value(value.get()))
                   : xcb_window_t(XCB_WINDOW_NONE);
}

// Gives the keyboard to the member's class: only one window on the screen has it. When a box has just closed,
// Qt calls the class active before the desktop has got so far, and letters are lost.
const MemberCommand activate("activate", [](const QJsonObject &) {
    ClassroomWindow &window = Member::client().window();
    window.activateWindow();
    const auto hasKeys = [&] {
        return windowWithKeys() == window.winId() && QGuiApplication::focusWindow() == window.windowHandle();
    };
    return waitUntil(hasKeys);
});

// As its button in the title bar does, which nobody sees before the desktop shows the window.
const MemberCommand minimiseOnDesktop("minimiseOnDesktop", [](const QJsonObject &arguments) {
    QWidget *window = Member::widget(arguments);
    if (!QTest::qWaitForWindowExposed(window))
        throw MemberError(QStringLiteral("the window doesn't show"));
    window->showMinimized();
    return QJsonValue();
});

// What a user would stumble over in all windows that are open.
const MemberCommand audit("audit", [](const QJsonObject &) {
    QStringList faults;
    for (QWidget *window : QApplication::topLevelWidgets()) {
        if (window->isVisible())
            faults += WidgetAudit::faults(window);
    }
    return QJsonArray::fromStringList(faults);
});

// Saves the whole screen as "file".
const MemberCommand picture("picture", [](const QJsonObject &arguments) {
    return QGuiApplication::primaryScreen()->grabWindow(0).save(
        arguments.value(QStringLiteral("file")).toString());
});

} // namespace
