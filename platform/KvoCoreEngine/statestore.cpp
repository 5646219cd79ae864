/*
 * Merges repeated actions: the first call under an id starts a timer, later ones only replace the
 * action. With 100 ms and calls at 0 and 60, the second action runs at 100.
 */
#include "statestore.h"

#include <QTimer>

StateStore &StateStore::instance()
{
    static StateStore store;
    return store;
}

void StateStore::bufferActionById(const QString &id, std::function<void()> action, int ms, QObject *context)
{
    const bool isWaiting = m_buffered.contains(id);
    m_buffered.insert(id, {context, std::move(action)});
    if (!isWaiting)
        QTimer::singleShot(ms, this, [this, id] { run(id); });
}

void StateStore::run(const QString &id)
{
    // Taken out before it runs, so the action may buffer itself again under the same id.
    const Buffered buffered = m_buffered.take(id);
    if (buffered.context)
        buffered.action();
}
