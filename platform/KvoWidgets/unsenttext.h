#pragma once

#include <KvoBase/programlock.h>

#include <QJsonObject>

#include <memory>

// What a page's service hasn't taken yet of an online document or an answer, or its user hasn't saved of a
// game. It lies in a file, so that it outlives this program: the next page that opens the same takes it over.
class UnsentText final
{
public:
    explicit UnsentText(const QString &name); // each user has his own of that name

    QJsonObject read() const;
    bool keep(const QJsonObject &text); // {}: the service has all. False when the disk takes nothing

private:
    void lock();

    QString m_path;
    std::unique_ptr<ProgramLock> m_lock; // while there is a file: else two pages would send it
};
