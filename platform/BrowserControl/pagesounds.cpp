#include "pagesounds.h"

#include "pagesoundtap.h"

#include <LinkEngine/classsound.h>

#include <QCoreApplication>
#include <QFile>

#include <pulse/context.h>
#include <pulse/introspect.h>
#include <pulse/proplist.h>
#include <pulse/subscribe.h>

namespace {

qint64 parentOf(qint64 process)
{
    QFile status(QStringLiteral("/proc/%1/status").arg(process));
    if (!status.open(QIODevice::ReadOnly))
        return 0;
    const QByteArray text = status.readAll();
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

PageSounds::~PageSounds() = default;

void PageSounds::setShared(const QObject *page, bool shared)
{
    if (m_shared.contains(page) == shared)
        return;
    if (shared)
        m_shared.append(page);
    else
        m_shared.removeOne(page);
    updateServer();
    updateTaps();
}

void PageSounds::setAudible(const QObject *page, bool audible)
{
    m_audible.removeOne(page);
    if (audible) {
        m_audible.append(page);
        for (auto &sound : m_sounds) {
            if (std::exchange(sound.second.isNew, false))
                sound.second.page = page;
        }
    }
    updateTaps();
}

void PageSounds::remove(const QObject *page)
{
    m_audible.removeOne(page);
    setShared(page, false);
}

void PageSounds::updateServer()
{
    if (m_shared.isEmpty() == !m_server)
        return;
    if (m_server) {
        m_server->remove(this);
        m_sounds.clear();
        m_server.reset();
    } else {
        m_server = SoundServer::instance();
        m_server->add(this);
    }
}

void PageSounds::onConnected(pa_context *context)
{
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
    pa_operation_unref(pa_context_get_sink_input_info_list(context, &PageSounds::onInfo, this));
}

void PageSounds::onInfo(pa_context *, const pa_sink_input_info *info, int, void *sounds)
{
    if (!info || !isOfPage(info))
        return;
    auto *self = static_cast<PageSounds *>(sounds);
    QMetaObject::invokeMethod(
        self,
        [self, index = info->index] {
            if (!self->m_server)
                return;
            Sound &sound = self->m_sounds[index];
            if (sound.isNew && !self->m_audible.isEmpty())
                sound.page = self->m_audible.last();
            self->updateTaps();
        },
        Qt::QueuedConnection);
}

void PageSounds::updateTaps()
{
    const bool isWanted = ClassSound::instance()->isWanted();
    for (auto &entry : m_sounds) {
        Sound &sound = entry.second;
        if (!isWanted || !m_shared.contains(sound.page))
            sound.tap.reset();
        else if (!sound.tap)
            sound.tap = std::make_unique<PageSoundTap>(m_server, entry.first);
    }
}
