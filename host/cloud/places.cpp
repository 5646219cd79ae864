/*
 * Decides whether a file is listed for whoever looks, and under which places with which note. The
 * flags of a file are turned into a JSON object whose keys are places and whose values are notes,
 * empty ones included. There are two kinds of notes, one for the homework place and one for the
 * others, because a handed-in copy is found under homework. Samples are spread by suffix, other
 * files by owner and flags.
 */
#include "places.h"

#include <QFileInfo>
#include <QStringList>

namespace {

// The latest step wins: a board that was handed in, corrected and then written on again is
// "changed".
QString noteInHomework(const ListedFile &file)
{
    if (file.isChanged)
        return QStringLiteral("changed");
    if (file.isCorrected)
        return QStringLiteral("corrected");
    return file.isHandedIn ? QStringLiteral("handedIn") : QString();
}

// Somebody else's file stays a "task" even when the copy is corrected. One's own is "uncorrected"
// here, since the teacher's marks are on the copy.
QString noteElsewhere(const ListedFile &file)
{
    if (file.isHandedIn && file.owner != ListedFile::User)
        return QStringLiteral("task");
    return file.isCorrected ? QStringLiteral("uncorrected") : noteInHomework(file);
}

} // namespace

// A student doesn't see another student's file that is merely of the class: isForClass counts for
// a teacher's files alone.
bool isShown(const ListedFile &file)
{
    const bool isOwn = file.owner == ListedFile::User || file.isSavedByUser;
    const bool isForClass = file.isOfLesson || file.isOfClass || file.isGiven;
    return file.isTeacherLooking || isOwn || (file.owner == ListedFile::Teacher && isForClass)
        || file.isOfSchool || file.isSent;
}

QJsonObject placesOf(const ListedFile &file)
{
    static const QStringList papers{QStringLiteral("pdf"), QStringLiteral("docx"), QStringLiteral("xlsx")};
    static const QStringList lesson = papers + QStringList{QStringLiteral("pptx"), QStringLiteral("edb")};
    static const QStringList material = papers + QStringList{QStringLiteral("mp3"), QStringLiteral("mp4")};
    static const QStringList page{QStringLiteral("png"), QStringLiteral("jpg"), QStringLiteral("pdf")};
    const QString suffix = QFileInfo(file.name).suffix();
    const bool isBoard = suffix == QLatin1String("edb");
    const bool isOthers = file.owner == ListedFile::Student && !file.isTeacherLooking && !file.isSavedByUser;
    const bool isTask = isBoard && file.owner == ListedFile::Teacher && !file.isTeacherLooking
        && (file.isOfLesson || file.isGiven);
    // A copy is no file of the disk, so it gets this one place, whatever its other flags say.
    if (file.isCopy)
        return {{QStringLiteral("homework"), noteInHomework(file)}};

    QJsonObject places;
    const auto add = [&places](const char *place, bool isThere, const QString &note) {
        if (isThere)
            places.insert(QLatin1String(place), note);
    };
    const QString note = noteElsewhere(file);
    const auto isSample = [&](const QStringList &kinds) { return file.isOfLesson && kinds.contains(suffix); };
    add("classroom", true, note);
    add("disk", !isTask && !isOthers, note);
    add("class", isSample(lesson) || file.isOfClass, note);
    add("school", file.isOfLesson || file.isOfSchool, note);
    add("resources", isSample(material), note);
    add("chats", file.isOfLesson || file.isSent, file.isSent ? QStringLiteral("sent") : note);
    // Students get there what they may hand in. What a teacher writes on a board is for all, and on the disk.
    const bool isOwnBoard = isBoard && file.owner == ListedFile::User && !file.isTeacherLooking;
    const bool isToHandIn = isOwnBoard && file.isGiven && file.isSavedByUser; // else it was given back
    const QString noteToHandIn = noteInHomework(file);
    // A student's own board that is given and saved by him is "notHandedIn" as long as
    // noteInHomework() is empty, and "handedIn" once isHandedIn is set.
    add("homework", isSample(file.isTeacherLooking ? papers : lesson) || isTask || isOwnBoard,
        isToHandIn && noteToHandIn.isEmpty() ? QStringLiteral("notHandedIn") : noteToHandIn);
    // For a board that a teacher looks at, the call above adds nothing: papers lack "edb", and
    // isTask and isOwnBoard need a student.
    if (isBoard && file.isGiven && file.isTeacherLooking && file.owner != ListedFile::Student)
        add("homework", true, QStringLiteral("given"));
    add("notices", isSample(papers), note);
    add("lessons", isSample(lesson), note);
    add("page", isSample(page), note);
    add("teachers", isSample(material) && file.isTeacherLooking, note);
    return places;
}
