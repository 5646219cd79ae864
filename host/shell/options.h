#pragma once

#include <LinkEngine/classroomsession.h>

#include <QStringList>

// What the program was asked for.
struct Options
{
    // Ends the program when the arguments make no sense, and for --help.
    static Options fromCommandLine();

    static QString nameOf(int seat); // if he gives no other one
    static quint64 userId(int seat) { return 1000 + quint64(seat); } // while he has that name
    QStringList forStudent(int number) const; // arguments of a student's process

    ClassroomSession session;
    QString className; // as it was asked for: other disks have other classes of this name
    int seat = 0; // 0: the teacher; decides where the window goes
    int students = 1; // that the teacher starts
    bool isElectronic = false; // an electronic classroom: large controls, in the frames of the windows
    QString diskPath; // the user's own files as his cloud disk; empty: a sample lesson
    QString classFolder; // in it: what this class saves
    QString pluginPath;
    QString cloudAddress; // empty: that of this computer, see CloudLink
    bool printsRecords = false; // of what the windows do
    QString picturePath; // not empty: save what the screen shows and end
};
