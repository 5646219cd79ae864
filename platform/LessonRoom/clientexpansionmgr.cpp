/*
 * Keeps two maps by file id: the windows that are open, and the records from which a lost one can
 * be built again. A window that is being destroyed leaves its record behind, so
 * restoreLostWindows() can ask for it through sigRestoreKejie; another close removes both.
 */
#include "clientexpansionmgr.h"

#include <QGuiApplication>
#include <QScreen>

ClientExpansionMgr *ClientExpansionMgr::instance()
{
    static ClientExpansionMgr manager;
    return &manager;
}

void ClientExpansionMgr::expansionCreate(
    const QString &fileId, const QString &fileName, ListData::Type, QPointer<QWidget> window, bool)
{
    if (!window)
        return;

    m_windows.insert(fileId, window);
    emit extendedCreated(fileId, fileName);
}

void ClientExpansionMgr::expansionClose(const QString &fileId, bool destroyed)
{
    if (!destroyed)
        m_records.remove(fileId);
    // A second close of the same file finds no entry and stays silent.
    if (m_windows.remove(fileId) > 0)
        emit extendedClosed(fileId);
}

void ClientExpansionMgr::expansionChanged(const QString &fileId)
{
    emit extendedContentChanged(fileId);
}

QWidget *ClientExpansionMgr::getExpansionWidget(const QString &fileId) const
{
    // Null for an unknown file and also for a window that has been deleted, as the QPointer clears
    // itself.
    return m_windows.value(fileId);
}

QRect ClientExpansionMgr::getExpansionScreenGeometry(QWidget *classroom) const
{
    if (m_screen && m_screen->isVisible())
        return QRect(m_screen->mapToGlobal(QPoint(0, 0)), m_screen->size());

    QScreen *own = classroom ? classroom->screen() : QGuiApplication::primaryScreen();
    for (QScreen *screen : QGuiApplication::screens()) {
        if (screen != own)
            return screen->geometry();
    }
    return own ? own->geometry() : QRect();
}

void ClientExpansionMgr::saveKejieInfo(const QString &fileId, const QByteArray &status, uchar screenIndex,
    quint64 sourceUid, const QString &moleFileId, uchar clientId)
{
    m_records.insert(fileId, {status, screenIndex, sourceUid, moleFileId, clientId});
}

void ClientExpansionMgr::restoreLostWindows()
{
    // A copy, since a slot that rebuilds a window may call saveKejieInfo() and change the map
    // during the loop.
    const QMap<QString, KejieInfo> records = m_records;
    for (auto it = records.cbegin(); it != records.cend(); ++it) {
        if (!getExpansionWidget(it.key()))
            emit sigRestoreKejie(std::make_shared<KejieInfo>(it.value()));
    }
}

void ClientExpansionMgr::clear()
{
    m_records.clear();
    const QMap<QString, QPointer<QWidget>> windows = m_windows;
    for (auto it = windows.cbegin(); it != windows.cend(); ++it) {
        // Taken out of the map before close(), so if the window reports its own closing,
        // extendedClosed isn't emitted twice. The loop runs over a copy because entries go
        // meanwhile.
        expansionClose(it.key(), false);
        if (*it)
            (*it)->close(); // which deletes it
    }
}
