/*
 * Matches the sound server's streams with the pages that play them, and keeps a tap on the streams
 * of shared pages while the class wants sound. The two kinds of news can come in either order:
 * setAudible names a page, and addSound, queued from the server's callbacks, brings a stream's
 * number. Whichever is first waits for the other, a page in m_expected and a sound with isNew set.
 * Changes from both sides then go through updateTaps, which makes or drops the taps.
 */
#include "pagesounds.h"

#include "pagesoundtap.h"

#include <LinkEngine/classsound.h>

#include <QCoreApplication>
#include <QFile>
#include <QTimer>

#include <pulse/context.h>
#include <pulse/introspect.h>
#include <pulse/proplist.h>
#include <pulse/subscribe.h>

namespace {

constexpr int NoticeMs = 1000; // that the browser takes to hear a page

qint64 parentOf(qint64 process)
{
    QFile status(QStringLiteral("/proc/%1/status").arg(process));
    if (!status.open(QIODevice::ReadOnly))
        return 0;
    const QByteArray text = status.readAll();
    // The search starts at the line break, so that no other line with PPid in it fits. With the
    // break at 40 and the next one at 51, mid(46, 5) takes the tab and "1234".
    const int line = text.indexOf("\nPPid:");
    return line < 0 ? 0 : text.mid(line + 6, text.indexOf('\n', line + 1) - line - 6).trimmed().toLongLong();
}

// The browser plays from a process of its own, somewhere below this one.
bool isOfPage(const pa_sink_input_info *info)
{
    const char *program = pa_proplist_gets(info->proplist, PA_PROP_APPLICATION_PROCESS_BINARY);
    const char *id = pa_proplist_gets(info->proplist, PA_PROP_APPLICATION_PROCESS_ID);
    if (!program || !id || !QByteArray(program).contains("WebEngine"))
        return false;
    qint64 process = QByteArray(id).toLongLong();
    // Climbs from the player to its parents. 300, 200, 100 ends with true if this program is 100;
    // 300, 50, 1 ends with false, as does a process that has gone, whose parent is 0.
    while (process > 1 && process != QCoreApplication::applicationPid())
        process = parentOf(process);
    return process > 1;
}

} // namespace

PageSounds *PageSounds::instance()
{
    static PageSounds instance;
    return &instance;
}

PageSounds::PageSounds()
{
    connect(ClassSound::instance(), &ClassSound::wantedChanged, this, &PageSounds::updateTaps);
}

PageSounds::~PageSounds()
{
    leaveServer();
}

void PageSounds::setShared(const QObject *page, bool shared)
{
    if (m_shared.contains(page) == shared)
        return;
    if (shared)
        m_shared.append(page);
    else
        m_shared.removeOne(page);
    if (shared)
        followServer();
    updateTaps();
}

void PageSounds::setAudible(const QObject *page, bool audible)
{
    // Taken out first, so that a page that is told of twice stands in each list once, and in
    // m_audible at the end.
    m_audible.removeOne(page);
    m_expected.removeOne(page);
    if (audible) {
        followServer();
        m_audible.append(page);
        // Searched after followServer, which may empty m_sounds. The map is sorted by number, so
        // this is the lowest number still open to a claim.
        const auto sound = std::find_if(
            m_sounds.begin(), m_sounds.end(), [](const auto &sound) { return sound.second.isNew; });
        if (hasSound(page)) {
            // It goes on.
        } else if (sound != m_sounds.end()) {
            sound->second.page = page;
            sound->second.isNew = false;
        } else {
            m_expected.append(page);
        }
    }
    updateTaps();
}

bool PageSounds::hasSound(const QObject *page) const
{
    // A sound that addSound has given to a page on trial doesn't count: it is still new, and
    // another page can claim it.
    return std::any_of(m_sounds.begin(), m_sounds.end(),
        [page](const auto &sound) { return !sound.second.isNew && sound.second.page == page; });
}

void PageSounds::addSound(uint32_t index)
{
    // A queued call may come after leaveServer. And a sound that begins during onConnected can be
    // told of twice, by its event and by the list.
    if (!m_server || m_sounds.count(index) > 0)
        return;
    Sound &sound = m_sounds[index];
    if (!m_expected.isEmpty()) {
        sound.page = m_expected.takeFirst();
        sound.isNew = false;
    } else {
        // One more of a page that is heard already, if no other one begins soon.
        sound.page = m_audible.isEmpty() ? nullptr : m_audible.last();
        // For this time setAudible may still give the sound to another page. Without a page it
        // stays new for longer, until one claims it. It is looked up again by number, as it may
        // have ended meanwhile.
        QTimer::singleShot(NoticeMs, this, [this, index] {
            const auto sound = m_sounds.find(index);
            if (sound != m_sounds.end() && sound->second.page)
                sound->second.isNew = false;
        });
    }
    updateTaps();
}

void PageSounds::remove(const QObject *page)
{
    m_audible.removeOne(page);
    m_expected.removeOne(page);
    setShared(page, false);
}

void PageSounds::followServer()
{
    const std::shared_ptr<SoundServer> server = SoundServer::instance();
    if (server == m_server)
        return;
    leaveServer();
    m_server = server;
    m_server->add(this);
}

void PageSounds::leaveServer()
{
    if (!m_server)
        return;
    m_sounds.clear();
    m_server->remove(this);
    {
        // The callback holds a bare pointer to this object, so it is taken off under the server's
        // lock. The lock has to end before m_server is reset, since it refers to that server.
        const SoundServer::Lock lock(*m_server);
        if (m_context)
            pa_context_set_subscribe_callback(m_context, nullptr, nullptr);
        m_context = nullptr;
    }
    m_server.reset();
}

void PageSounds::onConnected(pa_context *context)
{
    m_context = context;
    const auto onEvent = [](pa_context *context, pa_subscription_event_type_t event, uint32_t index,
                             void *sounds) {
        const int type = event & PA_SUBSCRIPTION_EVENT_TYPE_MASK;
        auto *self = static_cast<PageSounds *>(sounds);
        if (type == PA_SUBSCRIPTION_EVENT_NEW) {
            pa_operation_unref(pa_context_get_sink_input_info(context, index, &PageSounds::onInfo, self));
        } else if (type == PA_SUBSCRIPTION_EVENT_REMOVE) {
            QMetaObject::invokeMethod(
                self, [self, index] { self->m_sounds.erase(index); }, Qt::QueuedConnection);
        }
    };
    pa_context_set_subscribe_callback(context, onEvent, this);
    pa_operation_unref(pa_context_subscribe(context, PA_SUBSCRIPTION_MASK_SINK_INPUT, nullptr, nullptr));
    // Asked for after the subscription, so that a sound that begins in between isn't missed.
    pa_operation_unref(pa_context_get_sink_input_info_list(context, &PageSounds::onInfo, this));
}

void PageSounds::onLost()
{
    m_context = nullptr;
    QMetaObject::invokeMethod(
        this, [this] { m_sounds.clear(); }, Qt::QueuedConnection); // they have other numbers there
}

void PageSounds::onInfo(pa_context *, const pa_sink_input_info *info, int, void *sounds)
{
    // The list ends with a call without info. Only the number is taken along, because info doesn't
    // outlast this call.
    if (!info || !isOfPage(info))
        return;
    auto *self = static_cast<PageSounds *>(sounds);
    QMetaObject::invokeMethod(
        self, [self, index = info->index] { self->addSound(index); }, Qt::QueuedConnection);
}

void PageSounds::updateTaps()
{
    const bool isWanted = ClassSound::instance()->isWanted();
    for (auto &entry : m_sounds) {
        Sound &sound = entry.second;
        // A sound without a page has nullptr here, which isn't among the shared pages. A tap that
        // exists stays as it is, so repeated calls don't interrupt it.
        if (!isWanted || !m_shared.contains(sound.page))
            sound.tap.reset();
        else if (!sound.tap)
            sound.tap = std::make_unique<PageSoundTap>(m_server, entry.first);
    }
}
