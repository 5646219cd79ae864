#pragma once

#include <QJsonObject>

// Under which of its places a desktop lists a file, and what it says of it there. What is asked for a file:
struct ListedFile
{
    enum Owner { User, Teacher, Student }; // as whoever looks sees it: himself, a teacher, another student

    QString name;
    Owner owner = User;
    bool isSavedByUser = false; // whoever looks has saved it, perhaps of another one's
    bool isTeacherLooking = false;
    bool isOfLesson = false; // a sample, which lies wherever somebody could have put it
    bool isOfClass = false; // the class has saved it, or it was saved among the files of the class
    bool isGiven = false; // by its teacher, to the class: it lies in the class's folder, or under "Homework"
    bool isOfSchool = false; // or on the school's disk
    bool isSent = false; // to whoever looks
    bool isHandedIn = false; // a student's copy stands for it
    bool isCopy = false; // it is such a copy, and no file of the disk
    bool isCorrected = false; // a teacher has written on that copy
    bool isChanged = false; // its student has written on the board itself since
};

// Whether it is listed at all. Teachers see all files, and students of theirs what is for the class.
bool isShown(const ListedFile &file);

// Notes by place: "handedIn", "notHandedIn", "corrected", "changed", "given" and "sent"; "task" and
// "uncorrected" where the copy lies elsewhere.
QJsonObject placesOf(const ListedFile &file);
