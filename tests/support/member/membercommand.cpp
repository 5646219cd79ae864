/*
 * Keeps the table from command names to functions and finds the windows and widgets these act on.
 * Constructors of static objects fill the table; later run() looks up a name and calls its
 * function. What can't be found is reported by throwing MemberError.
 */
#include "membercommand.h"

#include <QApplication>
#include <QJsonArray>
#include <QMap>

namespace {

QMap<QString, MemberCommand::Action> &commands()
{
    // Built at the first call, because static objects of other source files register in no fixed
    // order, perhaps before those of this file exist.
    static QMap<QString, MemberCommand::Action> commands;
    return commands;
}

Client *s_client = nullptr;

const MemberCommand listCommands(
    "commands", [](const QJsonObject &) { return QJsonArray::fromStringList(commands().keys()); });

} // namespace

MemberCommand::MemberCommand(const char *name, const Action &action)
{
    if (commands().contains(QLatin1String(name)))
        qFatal("There are two commands \"%s\"", name);
    commands().insert(QString::fromLatin1(name), action);
}

QJsonValue MemberCommand::run(const QString &name, const QJsonObject &arguments)
{
    // An unknown name gives an empty function, which tests as false.
    const Action action = commands().value(name);
    if (!action)
        throw MemberError(QStringLiteral("there is no command \"%1\"; \"commands\" lists them").arg(name));
    return action(arguments);
}

Client &Member::client()
{
    // setClient() has to come first: until then the pointer is null.
    return *s_client;
}

void Member::setClient(Client *client)
{
    s_client = client;
}

SharingWidget *Member::sharedWindow(const QJsonObject &arguments)
{
    const QString fileId = arguments.value(QStringLiteral("window")).toString();
    for (QWidget *widget : QApplication::allWidgets()) {
        auto *window = qobject_cast<SharingWidget *>(widget);
        if (window && window->fileId() == fileId && !window->hasClosed()) // such ones only wait for their end
            return window;
    }
    throw MemberError(QStringLiteral("no shared window has the id \"%1\"").arg(fileId));
}

QWidget *Member::widget(const QJsonObject &arguments)
{
    const QString name = arguments.value(QStringLiteral("widget")).toString();
    const bool inWindow = arguments.contains(QStringLiteral("window"));
    if (name.isEmpty())
        return sharedWindow(arguments);

    const QWidgetList candidates
        = inWindow ? sharedWindow(arguments)->findChildren<QWidget *>(name) : QApplication::allWidgets();
    // A visible match wins at once, otherwise the last hidden one: of hidden, hidden, visible the
    // third is returned, of hidden, hidden the second.
    QWidget *hidden = nullptr;
    for (QWidget *widget : candidates) {
        if (widget->objectName() != name)
            continue;
        if (widget->isVisible())
            return widget;
        hidden = widget;
    }
    if (!hidden)
        throw MemberError(QStringLiteral("no widget is named \"%1\"").arg(name));
    return hidden;
}
