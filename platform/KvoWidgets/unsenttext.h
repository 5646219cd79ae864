#pragma once

#include <KvoBase/programlock.h>

#include <QByteArray>

#include <memory>

// What the service of an online document hasn't taken yet. It lies in a file, so that it outlives this
// program: the next page that opens the document takes it over.
class UnsentText final
{
public:
    explicit UnsentText(const QString &document);

    QByteArray read() const;
    bool keep(const QByteArray &text); // empty: the service has all. False when the disk takes nothing

private:
    void lock();

    QString m_path;
    std::unique_ptr<ProgramLock> m_lock; // while there is a file: else two pages would send it
};
