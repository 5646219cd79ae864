#pragma once

#include <LinkEngine/classroomsession.h>

#include <QStringList>

// What the program was asked for.
struct Options
{
    // Ends the program when the arguments make no sense, and for --help.
    static Options fromCommandLine();

    QStringList forStudent(int number, const QString &cloudAddress) const; // arguments of a student's process

    ClassroomSession session;
    int seat = 0; // 0: the teacher; decides where the window goes
    int students = 1; // that the teacher starts
    bool isElectronic = false; // an electronic classroom: large controls, in the frames of the windows
    QString diskPath; // the user's own files as his cloud disk; empty: a sample lesson
    QString pluginPath;
    QString cloudAddress; // empty: the program is the cloud itself
    quint16 cloudPort = 0; // then; 0: any free one
    bool printsRecords = false; // of what the windows do
    QString picturePath; // not empty: save what the screen shows and end
};
