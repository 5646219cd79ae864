/*
 * Holds a piece of work in up to two files that share one path, ".saved" and ".unsaved", and in
 * memory what the disk did not take. Such a remainder passes from the destructor through the list
 * in unwritten() to the next matching KeptWork of that name in this process, which looks there
 * before it looks at the files. A lock beside the files marks the work as taken.
 */
#include "keptwork.h"

#include "kvobaseutils.h"
#include "ownfiles.h"
#include "wholefile.h"

#include <QFile>

#include <algorithm>
#include <vector>

namespace {

const QString Saved = QStringLiteral(".saved");
const QString Unsaved = QStringLiteral(".unsaved");

struct Unwritten
{
    QString name;
    QString path;
    QByteArray work;
};

std::vector<Unwritten> &unwritten()
{
    static std::vector<Unwritten> works; // the newest last
    return works;
}

std::vector<Unwritten>::iterator findUnwritten(const QString &name, const KeptWork::Test &isIt)
{
    std::vector<Unwritten> &works = unwritten();
    const auto newest = std::find_if(works.rbegin(), works.rend(),
        [&](const Unwritten &left) { return left.name == name && (!isIt || isIt(left.work)); });
    // base() points one past the element found from behind: for a hit at index 1 it gives index 2,
    // and prev() leads back to 1.
    return newest == works.rend() ? works.end() : std::prev(newest.base());
}

OwnFiles files()
{
    return OwnFiles(QStringLiteral("kept")); // none is ever tidied up: there may be no other copy
}

QStringList leftUnder(const QString &name, const KeptWork::Test &isIt)
{
    // The pattern matches both endings, so a work with two files can stand in this list twice,
    // with the same path.
    QStringList left = files().find(name, QStringLiteral("*saved")); // the newest first
    const auto isOther = [&isIt](const QString &path) { return isIt && !isIt(WholeFile::read(path)); };
    left.erase(std::remove_if(left.begin(), left.end(), isOther), left.end());
    return left;
}

std::unique_ptr<ProgramLock> lockOf(const QString &path)
{
    auto lock = std::make_unique<ProgramLock>(path + QStringLiteral(".lock"));
    return lock->isHeld() ? std::move(lock) : nullptr;
}

} // namespace

KeptWork::KeptWork(const QString &name, const Test &isIt)
    : m_name(name)
{
    if (const auto newest = findUnwritten(name, isIt); newest != unwritten().end()) {
        m_path = newest->path;
        m_unwritten = newest->work;
        unwritten().erase(newest);
        m_lock = lockOf(m_path);
        return;
    }
    // Work whose lock somebody else holds is passed over for the next newest.
    for (const QString &left : leftUnder(name, isIt)) {
        m_path = left.left(left.lastIndexOf(QLatin1Char('.')));
        m_lock = lockOf(m_path);
        if (m_lock)
            return;
    }
    m_path = files().path(name, KvoBaseUtils::createUuid());
}

KeptWork::~KeptWork()
{
    if (!m_unwritten.isEmpty())
        unwritten().push_back({m_name, m_path, m_unwritten});
}

QByteArray KeptWork::saved() const
{
    return WholeFile::read(m_path + Saved);
}

QByteArray KeptWork::unsaved() const
{
    return m_unwritten.isEmpty() ? WholeFile::read(m_path + Unsaved) : m_unwritten;
}

QByteArray KeptWork::newest() const
{
    const QByteArray work = unsaved();
    return work.isEmpty() ? saved() : work;
}

bool KeptWork::save(const QByteArray &work)
{
    if (!m_lock)
        m_lock = lockOf(m_path);
    // The new file is there before giveUp() removes the unsaved one. If it can't be written, true
    // can still come from keep(), with the work in the unsaved file.
    if (!WholeFile::writeUnsynced(m_path + Saved, work))
        return keep(work);
    giveUp();
    return true;
}

bool KeptWork::keep(const QByteArray &work)
{
    if (!m_lock)
        m_lock = lockOf(m_path);
    const bool isWritten = WholeFile::writeUnsynced(m_path + Unsaved, work);
    m_unwritten = isWritten ? QByteArray() : work;
    return isWritten;
}

void KeptWork::giveUp()
{
    m_unwritten.clear();
    QFile::remove(m_path + Unsaved);
    // A saved file left behind still needs its lock.
    if (!QFile::exists(m_path + Saved))
        m_lock.reset();
}

void KeptWork::drop()
{
    // This goes first, so that giveUp() finds no saved file and releases the lock.
    QFile::remove(m_path + Saved);
    giveUp();
}
