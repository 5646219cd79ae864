#pragma once

#include <KvoBase/programlock.h>

#include <QJsonObject>

#include <memory>

// What a page's service hasn't taken yet of an online document or an answer, or its user hasn't saved of a
// game. It lies in a file, so that it outlives this program: the next page that opens the same takes it over.
// What a full disk doesn't take is there for the next one at least as long as the program lives.
class UnsentText final
{
    Q_DISABLE_COPY(UnsentText)

public:
    explicit UnsentText(const QString &name); // each user has his own of that name
    ~UnsentText();

    QJsonObject read() const;
    bool keep(const QJsonObject &text); // {}: the service has all. False when the disk takes nothing

private:
    void lock();

    const QString m_name;
    QString m_path;
    QJsonObject m_unwritten; // newer than the file
    std::unique_ptr<ProgramLock> m_lock; // while there is a file: else two pages would send it
};
