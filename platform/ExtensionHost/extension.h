#pragma once

#include <QObject>
#include <QReadWriteLock>
#include <QVector>

// The client's object pool: plugins publish their services here and find those of others by interface.
class Extension final
{
public:
    static Extension *instance();

    // The pool does not own its objects: whoever deletes one takes it out first.
    void addObject(QObject *object);
    void removeObject(QObject *object);

    // Takes no lock: hold listLock() for reading meanwhile.
    QVector<QObject *> allObjects() const;
    QReadWriteLock *listLock();

    // The first object that is a T, or null.
    template <class T>
    T *getObject()
    {
        const QReadLocker locker(listLock());
        const QVector<QObject *> objects = allObjects();
        for (QObject *object : objects) {
            if (T *found = qobject_cast<T *>(object))
                return found;
        }
        return nullptr;
    }

private:
    Extension() = default;

    QReadWriteLock m_lock;
    QVector<QObject *> m_objects;
};
