#pragma once

#include <KvoUtils/icoursewaremgr.h>

#include <QJsonArray>
#include <QStringList>
#include <QVector>

// Where the user comes across files outside a class. Each place hands them to the courseware in a way of its
// own, which decides what he may do with them.
struct FilePlace
{
    // What is asked for: a file of a list.
    struct Choice
    {
        QJsonArray files;
        int index;
        int folder; // of the place; 0 where it has none
        quint64 userId;
        QWidget *window;
    };

    QString name;
    QString about; // a line for the user
    QStringList suffixes; // of what is usual there; empty: all kinds
    QStringList folders; // empty: the files lie in the place itself
    void (*open)(ICoursewareMgr &manager, const Choice &choice);
    bool hasOwn = false; // what the user has saved lies there, too
    bool hasHandedIn = false; // so does what students have handed in
    bool hasSent = false; // so does what others have saved and sent
    bool hasTasks = true; // boards of the teacher; else they lie where they are handed in
    bool hasLesson = true; // so do the files of the sample lesson, as if somebody had put them there
    bool hasOfClass = false; // so does what was saved for the class

    QJsonArray filesFrom(const QJsonArray &disk) const;

    // Of a disk that is a folder of the user's: only those to which its files come.
    static QVector<FilePlace> all(bool isTeacher, bool isOwnFolder = false);

    // Offers an online document of the user's disk to others. It need not be open.
    static void share(ICoursewareMgr &manager, const QJsonObject &document);
};
