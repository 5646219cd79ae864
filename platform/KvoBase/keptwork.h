#pragma once

#include "programlock.h"

#include <QByteArray>
#include <QString>

#include <functional>
#include <memory>

// A piece of work that this computer keeps for its user: what has been saved of it, until others have that,
// and behind it what hasn't. Both outlive this program. The next one who opens the same takes it over; until
// then nobody else gets it.
class KeptWork final
{
    Q_DISABLE_COPY(KeptWork)

public:
    using Test = std::function<bool(const QByteArray &work)>;

    // The newest that was left under this name, and for which the test says yes. Else a new one begins. Each
    // user has his own of that name.
    explicit KeptWork(const QString &name, const Test &isIt = {});
    ~KeptWork();

    QByteArray saved() const;
    QByteArray unsaved() const; // empty: all is saved, or there is nothing
    QByteArray newest() const; // of the two

    // False when the disk takes nothing. Then the work is there for the next one as long as this program
    // lives.
    bool save(const QByteArray &work); // in place of what was saved
    bool keep(const QByteArray &work); // behind it, as often as you like
    void giveUp(); // what isn't saved
    void drop(); // all: others have it now, or its user wants none of it

private:
    const QString m_name;
    QString m_path; // without the ending
    QByteArray m_unwritten; // newer than the files
    std::unique_ptr<ProgramLock> m_lock; // while there are files
};
