/*
 * Passes live streams from the members who offer them to those who watch. handle() finds the
 * stream by name and changes its sources or watchers, or hands data on to pass(). A watcher who
 * needs a complete picture gets no other until one comes; want() asks the source for it and spaces
 * these requests out. A stream without sources and watchers is forgotten.
 */
#include "liverelay.h"

#include "messagesocket.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int BetweenCompleteMs = 1000; // however many ask
constexpr int MostStreams = 1000; // of one member

void removeFrom(std::vector<MessageSocket *> &sources, const MessageSocket *source)
{
    sources.erase(std::remove(sources.begin(), sources.end(), source), sources.end());
}

} // namespace

LiveRelay::~LiveRelay() = default;

bool LiveRelay::handle(MessageSocket *sender, const Message &message)
{
    const bool isJoining = message.kind == Message::OfferStream || message.kind == Message::WatchStream;
    // Only joining is limited: a member with too many streams can still end, leave and send.
    if (message.name.isEmpty() || (isJoining && countOf(sender) > MostStreams))
        return false;

    const bool isWatcher = message.kind == Message::WatchStream || message.kind == Message::LeaveStream;
    // Watchers give the full name, sources only the kind. When user 7 offers "sound", the stream
    // is "7/sound", so an offer always lands under the uid of its message.
    const QByteArray name = isWatcher ? message.name : QByteArray::number(message.uid) + '/' + message.name;
    Stream &stream = streamOf(name);
    switch (message.kind) {
    case Message::OfferStream:
        stream.kind = message.name;
        // Keeps a sender who offers again from standing in the list twice, and moves him to its
        // end.
        removeFrom(stream.sources, sender);
        stream.sources.push_back(sender);
        startOver(stream);
        break;
    case Message::EndStream:
        endOffer(stream, sender);
        break;
    case Message::WatchStream:
        // Watching again replaces the old entry, so pass() sends to each member once.
        leave(stream, sender);
        stream.watchers.push_back({sender});
        want(stream);
        break;
    case Message::LeaveStream:
        leave(stream, sender);
        tellOfNoWatchers(stream);
        break;
    default:
        pass(stream, sender, message);
    }
    // streamOf() makes an entry even for a name that nobody uses, which would stay without this.
    // The reference above may be dead afterwards.
    forgetIfEmpty(name);
    return true;
}

LiveRelay::Stream &LiveRelay::streamOf(const QByteArray &name)
{
    // Held by pointer, so a Stream stays at its address whatever the container does with its
    // entries. The timer's raw pointer relies on that; the timer is part of the Stream and cannot
    // fire after it.
    std::shared_ptr<Stream> &stream = m_streams[name];
    if (!stream) {
        stream = std::make_shared<Stream>();
        stream->retry.setSingleShot(true);
        connect(&stream->retry, &QTimer::timeout, this, [this, it = stream.get()] { want(*it); });
    }
    return *stream;
}

int LiveRelay::countOf(const MessageSocket *member) const
{
    // Whoever both offers and watches a stream is counted once for it.
    return int(std::count_if(m_streams.begin(), m_streams.end(), [member](const auto &stream) {
        const auto &sources = stream->sources;
        return std::find(sources.begin(), sources.end(), member) != sources.end()
            || std::any_of(stream->watchers.begin(), stream->watchers.end(),
                [member](const Watcher &watcher) { return watcher.socket == member; });
    }));
}

void LiveRelay::leave(Stream &stream, MessageSocket *watcher)
{
    stream.watchers.erase(std::remove_if(stream.watchers.begin(), stream.watchers.end(),
                              [watcher](const Watcher &other) { return other.socket == watcher; }),
        stream.watchers.end());
}

void LiveRelay::endOffer(Stream &stream, MessageSocket *source)
{
    // Asked before the removal changes the answer. When a source that did not count ends, the
    // watchers notice nothing.
    const bool hasCounted = source == stream.source();
    removeFrom(stream.sources, source);
    if (hasCounted)
        startOver(stream);
}

void LiveRelay::startOver(Stream &stream)
{
    // The pictures of another source do not continue those of the last one, so all watchers have
    // to wait for a complete one. Forgetting when it was last asked for lets want() ask without
    // delay, unless a retry is already running.
    stream.isWatched = false;
    for (Watcher &watcher : stream.watchers)
        watcher.needsComplete = true;
    stream.sinceWanted.invalidate();
    want(stream);
}

void LiveRelay::tellOfNoWatchers(Stream &stream)
{
    // isWatched is set only when a source has been asked, and startOver() clears it when that
    // source changes, so there is a source to tell here. The exchange makes sure it is told once.
    if (stream.watchers.empty() && std::exchange(stream.isWatched, false))
        stream.source()->send({Message::StreamUnwanted, stream.kind});
}

void LiveRelay::pass(Stream &stream, MessageSocket *sender, const Message &message)
{
    // Drops what a replaced source still sends: mixed with the pictures of the one that counts, it
    // would be of no use.
    if (stream.source() != sender)
        return;

    Message named = message;
    named.name = QByteArray::number(message.uid) + '/' + message.name;
    for (Watcher &watcher : stream.watchers) {
        // Sound does not wait for a complete picture, and sound that cannot be sent marks nobody
        // as slow.
        if (message.kind == Message::Sound) {
            watcher.socket->sendLive(named);
        } else if (!watcher.needsComplete || (message.flags & Message::Complete)) {
            // If picture 5 is refused, 6 and 7 are skipped for this watcher, and a complete
            // picture 8 clears both marks once it is accepted. Nothing is asked for here; that is
            // left to resume() or another call of want().
            watcher.isSlow = !watcher.socket->sendLive(named);
            watcher.needsComplete = watcher.isSlow;
        }
    }
}

// Asks for a complete picture: the first time at once, then after a while. A source that has stopped is asked
// even when its last one, still on its way, has served all who came meanwhile: else nothing follows it.
void LiveRelay::want(Stream &stream)
{
    const bool isNeeded = std::any_of(stream.watchers.begin(), stream.watchers.end(),
        [&stream](const Watcher &watcher) { return watcher.needsComplete || !stream.isWatched; });
    // A running retry will ask anyway. Without watchers isNeeded is false, so nothing is asked
    // either.
    if (!stream.source() || !isNeeded || stream.retry.isActive())
        return;

    // If the last request was 300 ms ago, the next one waits 700 ms. The timer then calls want()
    // again, which looks anew at whether it is still needed.
    const qint64 wait = stream.sinceWanted.isValid() ? BetweenCompleteMs - stream.sinceWanted.elapsed() : 0;
    if (wait > 0) {
        stream.retry.start(int(wait));
        return;
    }
    stream.sinceWanted.start();
    stream.isWatched = true;
    // Lets the source tell watchers who missed pictures from those who have merely joined.
    const bool isAnySlow = std::any_of(stream.watchers.begin(), stream.watchers.end(),
        [](const Watcher &watcher) { return watcher.isSlow; });
    stream.source()->send({Message::StreamWanted, stream.kind, {}, quint8(isAnySlow ? Message::Missed : 0)});
}

void LiveRelay::resume(MessageSocket *reader)
{
    for (const auto &stream : qAsConst(m_streams)) {
        const auto watcher = std::find_if(stream->watchers.begin(), stream->watchers.end(),
            [reader](const Watcher &other) { return other.socket == reader; });
        // Only streams in which this reader waits for a complete picture are asked for; in the
        // others he simply gets the next one.
        if (watcher != stream->watchers.end() && watcher->needsComplete)
            want(*stream);
    }
}

void LiveRelay::remove(MessageSocket *member)
{
    // A copy of the names, because forgetIfEmpty() erases entries during the loop.
    const QList<QByteArray> names = m_streams.keys();
    for (const QByteArray &name : names) {
        Stream &stream = streamOf(name);
        leave(stream, member);
        // Comes before tellOfNoWatchers(), so the member who is being removed is no longer a
        // source that could be sent StreamUnwanted.
        endOffer(stream, member);
        tellOfNoWatchers(stream);
        forgetIfEmpty(name);
    }
}

void LiveRelay::forgetIfEmpty(const QByteArray &name)
{
    // Looks the name up without creating an entry, as the subscript would.
    const auto stream = m_streams.constFind(name);
    if (stream != m_streams.constEnd() && (*stream)->sources.empty() && (*stream)->watchers.empty())
        m_streams.erase(stream);
}
