#pragma once

#include <QHash>
#include <QJsonObject>
#include <QVector>

class QDir;

// What all changes up to one revision have made of an online document. It is kept now and then, so that
// nobody has to begin at the first change: a class may have made hundreds of thousands.
struct DocumentState
{
    struct Version
    {
        int revision;
        qint64 time; // ms since the epoch
        QString author; // the last one who wrote in it
    };

    // The last one kept of that revision or an earlier one; else that of an empty document. fileSize: of the
    // document's changes, which may have been cut since.
    static DocumentState nearest(int revision, const QDir &kept, qint64 fileSize);
    void keep(const QDir &kept) const;

    bool add(const QJsonObject &change, int lineSize); // false: it doesn't fit the text

    int revision = 0;
    qint64 end = 0; // of its last change in the document's file
    QString text;
    QHash<QString, int> numbers; // of the last change of each client
    QVector<Version> versions; // earlier ones, which users may look at
    qint64 lastTime = 0;
    QString lastAuthor;
};
