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
    QStringList folders; // empty: the files lie in the place itself
    void (*open)(ICoursewareMgr &manager, const Choice &choice);
    bool hasHandedIn = false; // what students have handed in lies there as well

    static QVector<FilePlace> all();

    // Offers an online document of the user's disk to others. It need not be open.
    static void share(ICoursewareMgr &manager, const QJsonObject &document);
};
