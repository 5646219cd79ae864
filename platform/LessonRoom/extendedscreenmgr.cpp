/*
 * Keeps a set of file ids; removing one that isn't in it emits nothing.
 */
#include "extendedscreenmgr.h"

ExtendedScreenMgr &ExtendedScreenMgr::instance()
{
    static ExtendedScreenMgr manager;
    return manager;
}

void ExtendedScreenMgr::addOpenedExtend(const QString &fileId)
{
    m_fileIds.insert(fileId);
}

void ExtendedScreenMgr::delOpenedExtend(const QString &fileId)
{
    if (m_fileIds.remove(fileId))
        emit openedExtendRemoved(fileId);
}
