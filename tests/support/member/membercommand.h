#pragma once

#include <sharingwidget/sharingwidget.h>

#include <QJsonObject>
#include <QJsonValue>

#include <functional>
#include <stdexcept>

class Client;

// Thrown by a command that can't do what it was asked.
class MemberError final : public std::runtime_error
{
public:
    explicit MemberError(const QString &text)
        : std::runtime_error(text.toStdString())
    { }
};

// A command that the test member understands. Areas register theirs with static objects:
//
//     const MemberCommand turnPage("pdf.turnPage", [](const QJsonObject &arguments) { … return QJsonValue();
//     });
//
// It runs on the GUI thread, after the member has said that it took the command: it may stand in a modal box.
class MemberCommand final
{
public:
    using Action = std::function<QJsonValue(const QJsonObject &arguments)>;

    MemberCommand(const char *name, const Action &action);

    static QJsonValue run(const QString &name, const QJsonObject &arguments);
};

namespace Member {

Client &client();
void setClient(Client *client);

// "window" names a shared window by its file id.
SharingWidget *sharedWindow(const QJsonObject &arguments);

// What it shows: its player, its page.
template <class Part>
Part *partOfWindow(const QJsonObject &arguments)
{
    auto *part = sharedWindow(arguments)->findChild<Part *>();
    if (!part)
        throw MemberError(QStringLiteral("the window has no %1").arg(Part::staticMetaObject.className()));
    return part;
}

// "widget" is an object name below that window; without "window" it may be anywhere, without "widget" the
// window itself is meant.
QWidget *widget(const QJsonObject &arguments);

} // namespace Member
