#include "extension.h"

Extension *Extension::instance()
{
    static auto *pool = new Extension; // never destroyed: static objects may ask it to the very end
    return pool;
}

void Extension::addObject(QObject *object)
{
    const QWriteLocker locker(&m_lock);
    m_objects.append(object);
}

void Extension::removeObject(QObject *object)
{
    const QWriteLocker locker(&m_lock);
    m_objects.removeAll(object);
}

QVector<QObject *> Extension::allObjects() const
{
    return m_objects;
}

QReadWriteLock *Extension::listLock()
{
    return &m_lock;
}
