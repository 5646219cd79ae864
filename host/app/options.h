#pragma once

#include <LinkEngine/classroomsession.h>

#include <QStringList>

// What the program was asked for.
struct Options
{
    // Ends the program when the arguments make no sense, and for --help.
    static Options fromCommandLine();

    QStringList forStudent(int number) const; // the arguments of a student's process

    ClassroomSession session;
    QString pluginPath;
    QString picturePath; // not empty: save what the screen shows and end
    int students = 1;
    int seat = 0; // 0 for the teacher; decides where the window goes
};
