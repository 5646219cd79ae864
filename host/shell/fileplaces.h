#pragma once

#include <KvoUtils/icoursewaremgr.h>

#include <QJsonArray>
#include <QStringList>
#include <QVector>

// Where the user comes across files outside a class. Each place hands them to the courseware in a way of its
// own, which decides what he may do with them.
struct FilePlace
{
    static constexpr char Homework[] = "homework";

    // What is asked for: a file of a list.
    struct Choice
    {
        QJsonArray files;
        int index;
        int folder; // of the place; 0 where it has none
        quint64 courseId; // of the class
        QWidget *window;
    };

    QString id; // as the cloud calls it
    QString name;
    QString about; // a line for the user
    QStringList folders; // empty: the files lie in the place itself
    void (*open)(ICoursewareMgr &manager, const Choice &choice);

    // What the cloud lists there, each with the "note" that it has there.
    static QJsonArray filesIn(const QString &place, const QJsonArray &files);

    // Of a disk that is a folder of the user's: only those to which its files come.
    static QVector<FilePlace> all(bool isTeacher, bool isOwnFolder = false);

    // Asks a student who has saved a board of his own that is handed in already.
    static void offerToHandInAgain(const QJsonObject &board, QWidget *window);

    // Offers an online document of the user's disk to others. It need not be open.
    static void share(ICoursewareMgr &manager, const QJsonObject &document);
};
