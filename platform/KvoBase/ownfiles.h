#pragma once

#include <QDir>

// What this computer keeps of a user's work until he goes on with it. Several users may share the computer,
// and one may have several cloud disks, with files of the same names: each finds only what he has left there
// himself.
class OwnFiles final
{
public:
    explicit OwnFiles(const QString &folder); // in the program's data; made if need be

    // In the names of files: whose they are, and of which of his disks. Digits.
    static QString owner();
    static QString hash(const QString &text); // fit for file names

    // The subject says of what it is, the rest of the name tells the files of one subject apart.
    QString path(const QString &subject, const QString &rest) const;
    QStringList find(const QString &subject, const QString &rest = QStringLiteral("*")) const; // newest first
    QByteArray read(const QString &subject, const QString &rest = QStringLiteral("*")) const; // the newest
    void drop(const QString &subject, const QString &rest) const;

private:
    const QDir m_folder;
};
