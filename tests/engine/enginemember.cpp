// A member of a class that does what it reads, one command a line, and writes what it hears from the class.
// Each command is answered with a line that begins with "=".

#include <support/relay.h>
#include <support/windowstatus.h>

#include <KvoCoreEngine/coreengine.h>
#include <KvoServerProxy/signallistener.h>
#include <LinkEngine/livestream.h>
#include <LinkEngine/model.h>
#include <LinkEngine/moledatamanagerli.h>
#include <mole/molename.h>

#include <QCoreApplication>
#include <QEventLoop>
#include <QSocketNotifier>
#include <QTimer>

#include <functional>
#include <iostream>
#include <memory>

namespace {

// The flush that comes with std::endl matters: output to a pipe is buffered otherwise, and the
// program that waits for the line would not see it.
void say(const QStringList &words)
{
    std::cout << words.join(' ').toStdString() << std::endl;
}

QString number(quint64 value)
{
    return QString::number(value);
}

// Long text is written as its size, so 1048577 bytes become "1048577B", and a test can tell large
// statuses apart by their length. Empty text gives an empty word, which leaves a space at the end
// of the line.
QString text(const QByteArray &status)
{
    const QByteArray data = textOf(status);
    return data.size() > 100 ? number(quint64(data.size())) + "B" : QString::fromUtf8(data);
}

// The state of all windows and whether one is minimised are none of a window.
QByteArray statusFor(const QString &name, const QByteArray &text)
{
    const MOLE::StatusName window = MOLE::splitStatusName(name);
    const bool isWindow
        = window.kind == MOLE::StatusName::Window || window.kind == MOLE::StatusName::ExtendedWindow;
    constexpr int Document = 4, Code = 5; // which may be long
    // Text of at least half of LongestWithoutWriting goes out as Code, shorter text as Document.
    const int type = text.size() < MOLE::WindowHead::LongestWithoutWriting / 2 ? Document : Code;
    // Empty text is passed on as it is, since an empty status closes a window.
    return isWindow && !text.isEmpty() ? windowStatus(window.fileId.toUtf8(), text, type) : text;
}

void listen(const Model *model)
{
    const auto window = [](const QByteArray &data, quint64 uid, const QString &id, int type, int client) {
        say({"window", id, number(type), number(uid), number(client), text(data)});
    };
    const auto expansion = [](const QByteArray &data, int screen, quint64 uid, const QString &id, int type,
                               bool realTime, int client) {
        say({"expansion", id, number(type), number(uid), number(client), number(screen),
            realTime ? "now" : "kept", text(data)});
    };
    const auto extension = [](const QByteArray &data, quint64 uid, const QString &id, int type) {
        say({"extension", id, number(type), number(uid), text(data)});
    };
    const auto stroke = [](const QString &name, const QByteArray &data, quint64 uid, int client) {
        say({"stroke", name, number(uid), number(client), text(data)});
    };
    QObject::connect(model, &Model::pptSharingInform, window);
    QObject::connect(model, &Model::pptExpansionSharingInform, expansion);
    QObject::connect(model, &Model::pptSharingExtensionInform, extension);
    QObject::connect(model, &Model::footpathInform, stroke);
    QObject::connect(model, &Model::footpathCleared, [](const QString &name, quint64 uid) {
        say({"cleared", name, number(uid)});
    });
    // The signal doesn't tell the direction, so the model is asked at once which way it went.
    QObject::connect(model, &Model::onlineStateChanged, [model](quint64 uid) {
        say({model->isOnline(uid) ? "online" : "offline", number(uid)});
    });
    QObject::connect(model, &Model::connectionChanged, [](bool isConnected) {
        if (isConnected)
            say({"back"});
    });
    QObject::connect(model->getCommandUserSettings().get(), &CommandUserSettings::authorizeStateChanged,
        [](quint64 uid, bool on) {
            say({"authority", number(uid), on ? "on" : "off"});
        });
}

using Words = QStringList;
using Command = std::function<QString(const Words &)>;

QString join(const Words &words)
{
    ClassroomSession session;
    session.room = QString::fromUtf8(QByteArray::fromHex(words[1].toLatin1()));
    // toHex writes digits and the letters a to f, so no room name in hex can be taken for the word
    // "local".
    session.isLocal = words[1] == "local";
    session.userId = words[2].toULongLong();
    session.role = ClassroomSession::Role(words[3].toInt());
    // value(4) gives an empty string where the command has no fifth word, and that counts as
    // client 0.
    session.clientId = uchar(words.value(4).toInt());
    session.userName = "user" + words[2];
    KvoEngine::CoreEngine::instance()->signIn({session.userId, session.userName, {}});
    Model::join(session);
    // There is an instance to listen to once the class is joined, so this comes last.
    listen(Model::getInstance());
    return {};
}

// The relay asks for his own stream when it has heard all that he said before.
void catchUp()
{
    // Static, because both have to live on after the command has been answered. The old source
    // goes before its successor takes the same name, and the signal is connected before control is
    // back in the event loop, so a request that arrives there is heard.
    static std::unique_ptr<StreamWatch> watch;
    static std::unique_ptr<StreamSource> source;
    source.reset();
    watch = std::make_unique<StreamWatch>(Model::getLocalUserId(), "mark");
    source = std::make_unique<StreamSource>("mark");
    QObject::connect(source.get(), &StreamSource::completeWanted, [] { say({"caught up"}); });
}

const QMap<QString, Command> &commands()
{
    // Asked anew for each command, since leave takes the instance away and join brings one.
    static const auto model = [] { return Model::getInstance(); };
    static const QMap<QString, Command> commands{
        {"join", join},
        {"leave",
            [](const Words &) {
                Model::leave();
                return model() ? "still there" : "left";
            }},
        {"status",
            [](const Words &w) {
                // Without a second word the text is empty, which closes the window: value(2)
                // tolerates what w[2] would not.
                return number(model()->requestMolePalette(
                    w[1], statusFor(w[1], w.value(2).toUtf8()), 99, w.value(3) == "back", 0, true));
            }},
        {"bigstatus",
            [](const Words &w) {
                return QString::number(model()->requestMolePalette(
                    w[1], statusFor(w[1], QByteArray(w[2].toInt(), 'x')), 0, false, 0, true));
            }},
        {"global",
            [](const Words &) {
                // Two characters without a terminating zero, so their number goes along. They are
                // heard as "10".
                char state[] = {'1', '0'};
                return number(model()->requestMolePalette(
                    std::string("newSharewidget!&globalData!&0"), 2, state, false, false, 0));
            }},
        // Numbered messages of all kinds in one go.
        {"burst",
            [](const Words &w) {
                // Each round says three things with one number: a window's status, an ant move for
                // the same window and a stroke. "burst 100" is thus 200 window lines and 100
                // strokes for a listener with the board open.
                for (int i = 0; i < w[1].toInt(); ++i) {
                    const QByteArray count = QByteArray::number(i);
                    model()->requestMolePalette(
                        "newSharewidget!&burst!&0!&0", windowStatus("burst", count), 0, false, 0, true);
                    model()->requestAntMove("coursewareburst", count);
                    model()->sendFootpath("burst", count);
                }
                return QString();
            }},
        {"ant", [](const Words &w) { return number(model()->requestAntMove(w[1], w.value(2).toUtf8())); }},
        {"catchup",
            [](const Words &) {
                // The answer goes out at once and the words "caught up" follow when the relay
                // asks, so a caller has to wait for both.
                catchUp();
                return QString();
            }},
        {"open", [](const Words &w) { return number(model()->regFootpath(w[1])); }},
        {"close", [](const Words &w) { return number(model()->unRegFootpath(w[1])); }},
        {"draw",
            [](const Words &w) {
                model()->sendFootpath(w[1], w[2].toUtf8(), w.value(3) == "back");
                return QString();
            }},
        {"clear",
            [](const Words &w) {
                model()->clearFootpath(w.mid(1));
                return QString();
            }},
        {"channels",
            [](const Words &w) {
                return MoleDataManagerLi::instance()->getMatchFootPath(w.value(1), 0, 0, 0, false).join(' ');
            }},
        {"authorize",
            [](const Words &w) {
                const auto settings = model()->getCommandUserSettings();
                return number(settings->setAuthorized(w[1].toULongLong(), w[2] == "on"));
            }},
        {"age", [](const Words &) { return QString::number(model()->classAge()); }},
        {"first",
            [](const Words &) {
                return number(model()->isFirstAuthorized(true) && model()->isClientIdMinimum());
            }},
        {"cut",
            [](const Words &w) {
                cutConnection(w[1]);
                return QString();
            }},
        // From now on windows arrive in a modal box, as it were, until one closes.
        {"modal",
            [](const Words &) {
                QObject::connect(model(), &Model::pptSharingInform, [](const QByteArray &data) {
                    // Shared by all calls of this handler, also those that the inner loop makes
                    // while an outer one is still waiting. The first window opens the box, later
                    // ones with content pass, and an empty one ends the loop, after which the
                    // outer call clears the pointer and reports.
                    static QEventLoop *box = nullptr;
                    if (data.isEmpty() && box) {
                        box->quit();
                    } else if (!box) {
                        QEventLoop loop;
                        box = &loop;
                        loop.exec();
                        box = nullptr;
                        say({"box closed"});
                    }
                });
                return QString();
            }},
        {"leave-on-message",
            [](const Words &) {
                // The class is left while a signal of its model is still being delivered, which is
                // the case to be tried.
                QObject::connect(model(), &Model::pptSharingInform, [] { Model::leave(); });
                return QString();
            }},
    };
    return commands;
}

} // namespace

int main(int argc, char *argv[])
{
    QCoreApplication application(argc, argv);

    const SignalListener<Relay::AccessDisconnected> lost([](const auto &) { say({"lost"}); }, &application);
    const SignalListener<MoleAntMoveItem> antMoves(
        [](const std::shared_ptr<MoleAntMoveItem> &item) {
            const auto body = item->getBody();
            say({"cave", QString::fromStdString(body->name), number(body->uid),
                QString::fromStdString(body->datas.front())});
        },
        &application);

    setvbuf(stdin, nullptr, _IONBF, 0); // a line that waits in a buffer wakes nobody
    // One line is read for each activation. Further lines leave the descriptor readable, so the
    // notifier fires again for them, and events from the class get their turn in between.
    QSocketNotifier input(0, QSocketNotifier::Read);
    QObject::connect(&input, &QSocketNotifier::activated, [&] {
        std::string line;
        if (!std::getline(std::cin, line)) {
            // At its end the input stays readable, and the notifier would go on firing until the
            // loop has ended.
            input.setEnabled(false);
            QCoreApplication::quit();
            return;
        }
        const QStringList words = QString::fromStdString(line).split(' ');
        // An empty answer still gives "= " with its space, by which the reader tells answers from
        // other lines. The first word has to be one of the map's keys: for another one value gives
        // an empty function, and calling that throws.
        say({"=", commands().value(words.first())(words)});
    });
    return QCoreApplication::exec();
}
