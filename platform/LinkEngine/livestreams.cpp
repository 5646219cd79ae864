/*
 * Passes live pictures and sound from the one source of a stream to its watchers. handle() finds
 * or makes the stream, changes it or passes the message on, and drops the entry once it has
 * neither source nor watchers. A watcher with needsComplete set gets sound, but no picture until a
 * complete one. Requests for that go through want(), which spaces them out with the stream's clock
 * and timer.
 */
#include "livestreams.h"

#include "messagesocket.h"

#include <algorithm>

namespace {

constexpr int BetweenCompleteMs = 1000; // however many ask
constexpr int MostStreams = 1000;

} // namespace

LiveStreams::~LiveStreams() = default;

bool LiveStreams::handle(MessageSocket *sender, const Message &message)
{
    if (message.name.isEmpty() || m_streams.size() > MostStreams)
        return false;

    const bool isWatcher = message.kind == Message::WatchStream || message.kind == Message::LeaveStream;
    const QByteArray name = isWatcher ? message.name : QByteArray::number(message.uid) + '/' + message.name;
    Stream &stream = streamOf(name);
    switch (message.kind) {
    case Message::OfferStream:
        stream.kind = message.name;
        stream.source = sender;
        // Pictures of the new source don't build on those of the old one. With the clock invalid,
        // want() asks at once, or as soon as a running retry fires.
        for (Watcher &watcher : stream.watchers)
            watcher.needsComplete = true;
        stream.sinceWanted.invalidate();
        want(stream);
        break;
    case Message::EndStream:
        if (stream.source == sender)
            stream.source = nullptr;
        break;
    case Message::WatchStream:
        // Who asks twice is still in the list only once, and starts afresh.
        leave(stream, sender);
        stream.watchers.push_back({sender});
        want(stream);
        break;
    case Message::LeaveStream:
        leave(stream, sender);
        if (stream.watchers.empty() && stream.source)
            stream.source->send({Message::StreamUnwanted, stream.kind});
        break;
    default:
        pass(stream, sender, message);
    }
    // The entry may have been made for this message alone, such as a picture that nobody offered.
    // The reference above is not valid after this.
    forgetIfEmpty(name);
    return true;
}

LiveStreams::Stream &LiveStreams::streamOf(const QByteArray &name)
{
    std::shared_ptr<Stream> &stream = m_streams[name];
    if (!stream) {
        stream = std::make_shared<Stream>();
        stream->retry.setSingleShot(true);
        // The bare pointer is enough, since the timer is part of the stream and goes with it. A
        // shared one would keep the stream alive through its own timer.
        connect(&stream->retry, &QTimer::timeout, this, [this, it = stream.get()] { want(*it); });
    }
    return *stream;
}

void LiveStreams::leave(Stream &stream, MessageSocket *watcher)
{
    stream.watchers.erase(std::remove_if(stream.watchers.begin(), stream.watchers.end(),
                              [watcher](const Watcher &other) { return other.socket == watcher; }),
        stream.watchers.end());
}

void LiveStreams::pass(Stream &stream, MessageSocket *sender, const Message &message)
{
    if (stream.source != sender)
        return;

    Message named = message;
    named.name = QByteArray::number(message.uid) + '/' + message.name;
    for (Watcher &watcher : stream.watchers) {
        if (message.kind == Message::Sound) {
            watcher.socket->sendLive(named);
        } else if (!watcher.needsComplete || (message.flags & Message::Complete)) {
            // A dropped picture makes the following partial ones useless to him, so they are
            // skipped. Asking for a complete one is left to resume(), when he can take it.
            watcher.needsComplete = !watcher.socket->sendLive(named);
        }
    }
}

// Asks for a complete picture: the first time at once, then after a while.
void LiveStreams::want(Stream &stream)
{
    const bool isNeeded = std::any_of(stream.watchers.begin(), stream.watchers.end(),
        [](const Watcher &watcher) { return watcher.needsComplete; });
    if (!stream.source || !isNeeded || stream.retry.isActive())
        return;

    // If the last request was 300 ms ago, the timer waits the other 700; after 1000 ms or more the
    // request goes out now.
    const qint64 wait = stream.sinceWanted.isValid() ? BetweenCompleteMs - stream.sinceWanted.elapsed() : 0;
    if (wait > 0) {
        stream.retry.start(int(wait));
        return;
    }
    stream.sinceWanted.start();
    stream.source->send({Message::StreamWanted, stream.kind});
}

void LiveStreams::resume(MessageSocket *reader)
{
    for (const auto &stream : qAsConst(m_streams)) {
        const auto watcher = std::find_if(stream->watchers.begin(), stream->watchers.end(),
            [reader](const Watcher &other) { return other.socket == reader; });
        if (watcher != stream->watchers.end() && watcher->needsComplete)
            want(*stream);
    }
}

void LiveStreams::remove(MessageSocket *member)
{
    // A copy of the names, as forgetIfEmpty() erases from the hash during the loop.
    const QList<QByteArray> names = m_streams.keys();
    for (const QByteArray &name : names) {
        Stream &stream = streamOf(name);
        // Only the leaving that empties the list is told to the source, not that of somebody who
        // never watched.
        const size_t before = stream.watchers.size();
        leave(stream, member);
        if (stream.source == member)
            stream.source = nullptr;
        else if (stream.source && before > 0 && stream.watchers.empty())
            stream.source->send({Message::StreamUnwanted, stream.kind});
        forgetIfEmpty(name);
    }
}

void LiveStreams::forgetIfEmpty(const QByteArray &name)
{
    const auto stream = m_streams.constFind(name);
    // Watchers alone keep the entry, so that a later offer finds them waiting.
    if (stream != m_streams.constEnd() && !(*stream)->source && (*stream)->watchers.empty())
        m_streams.erase(stream);
}
