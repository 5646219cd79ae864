#pragma once

#include "message.h"

#include <QElapsedTimer>
#include <QHash>
#include <QObject>
#include <QTimer>

#include <memory>
#include <vector>

class MessageSocket;

// The relay's part of live pictures and sound: who offers a stream, who watches it, and who of them needs a
// complete picture, because he has just come or was too slow for the ones between.
//
// A stream is named "USER/KIND"; who offers it names only the kind, so that nobody speaks in another's name.
// When a user offers the same kind from two clients, the last one counts, and the other goes on after it.
class LiveRelay final : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;
    ~LiveRelay() override;

    // sender: uid and client id of the message are his. False: no member says this.
    bool handle(MessageSocket *sender, const Message &message);
    void resume(MessageSocket *reader); // he was too slow, and reads again
    void remove(MessageSocket *member);

private:
    struct Watcher
    {
        MessageSocket *socket;
        bool needsComplete = true;
        bool isSlow = false; // since he has missed some
    };
    struct Stream
    {
        QByteArray kind;
        std::vector<MessageSocket *> sources; // the last one counts
        bool isWatched = false; // as the source has heard it
        std::vector<Watcher> watchers;
        QElapsedTimer sinceWanted;
        QTimer retry;

        MessageSocket *source() const { return sources.empty() ? nullptr : sources.back(); }
    };

    Stream &streamOf(const QByteArray &name);
    int countOf(const MessageSocket *member) const; // that he offers or watches
    void leave(Stream &stream, MessageSocket *watcher);
    void endOffer(Stream &stream, MessageSocket *source);
    void startOver(Stream &stream); // with another source
    void tellOfNoWatchers(Stream &stream);
    void pass(Stream &stream, MessageSocket *sender, const Message &message);
    void want(Stream &stream);
    void forgetIfEmpty(const QByteArray &name);

    QHash<QByteArray, std::shared_ptr<Stream>> m_streams;
};
