#pragma once

#include <QByteArray>
#include <QPixmap>
#include <QPointer>
#include <QString>
#include <QWidget>

// Plain types of the courseware interfaces.

// What a shared web window shows. Travels as a plain int between members.
enum WebShowType {
    Web = 0,
    PhysicsExperiment = 1,
    ChemistryExperiment = 2,
    Edlink = 3,
    Egame = 4,
    MultWeb = 5,
    Edx = 8,
    Titled = 9,
    LocalOnly = 10,
};

enum ExamShreMode {
    OpenExam = 0,
};

enum TestResourceType {
    ExamResource = 0,
    TestPaper = 1,
};

// One window of a lesson package.
struct PkgItemInfo
{
    int kind = 0;
    int widgetType = 0;
    int extra = 0;
    QString fileName;
    QString fileId;
    quint64 userFileId = 0;
    QString value;
    QByteArray data;
};

// One board that the client offers to clear.
struct ClearBoardItemData
{
    bool boardEmpty = true;
    bool isAllInView = true; // else more is cleared than its user sees
    QPixmap thumbnail;
    QString fileId;
    QString fileName;
    QPointer<QWidget> window;
};
