/*
 * Turns the command line into one Options value, or ends the program with a reason. The session is
 * filled in an order that matters: the room gets its disk before the course id is made from it,
 * and role and name are settled before the user id. These ids are computed from the arguments, so
 * processes that are started separately agree on the class and its people without asking each
 * other. forStudent() goes the other way and writes the arguments with which a student's process
 * comes to the same class.
 */
#include "options.h"

#include "pluginhost.h"

#include <KvoUtils/kvoutils.h>

#include <QCommandLineParser>
#include <QCryptographicHash>
#include <QFileInfo>

namespace {

const QStringList StudentNames = {QStringLiteral("Mia Berg"), QStringLiteral("Noah Lindt"),
    QStringLiteral("Emma Sato"), QStringLiteral("Liam Costa"), QStringLiteral("Ida Novak"),
    QStringLiteral("Ben Okafor"), QStringLiteral("Lea Marin"), QStringLiteral("Tom Reyes")};

// A name that can be shown in one line; empty when nothing visible is left.
QString cleanName(const QString &text)
{
    QString name;
    // Tabs and line breaks become spaces, which simplified() then merges. Halves of surrogate
    // pairs are kept, as neither is printable by itself and characters such as emoji would be
    // lost.
    for (const QChar c : text)
        name += c.isPrint() || c.isSurrogate() ? c : QChar(' ');
    return name.simplified().left(60);
}

// Each class has one of its own.
quint64 courseOf(const QString &room)
{
    const QByteArray hash = QCryptographicHash::hash(room.toUtf8(), QCryptographicHash::Sha256);
    // Three bytes of the hash give a number from 1 to 16777216, so it is never 0. The same text
    // gives the same number in each process.
    return 1 + hash.left(3).toHex().toULongLong(nullptr, 16);
}

// A name of one's own makes another person of a student: he may come with the number of one who has gone.
// Nor is an assistant the student with his number. Whoever teaches has the disk's files.
quint64 idOf(ClassroomSession::Role role, int seat, const QString &name)
{
    // Far above the numbers of userId(), which end at 1099 for the highest seat that is accepted,
    // so the two kinds can't meet.
    constexpr quint64 Named = 1'000'000;
    const bool isOfSample = name == Options::nameOf(seat) && role == ClassroomSession::Student;
    if (isOfSample || role == ClassroomSession::Teacher)
        return Options::userId(seat);
    // Role and seat are numbers and come first, so whatever the name contains, two different
    // persons don't give the same text.
    const QString person = QStringLiteral("%1 %2 ").arg(int(role)).arg(seat) + name;
    const QByteArray hash = QCryptographicHash::hash(person.toUtf8(), QCryptographicHash::Sha256);
    return Named + hash.left(4).toHex().toULongLong(nullptr, 16);
}

// What the disk doesn't take of a name may be all by which two classes differ.
QString folderOf(const QString &room)
{
    QString name = KvoUtils::toPathEscaped(room);
    if (name.startsWith(QLatin1Char('.')))
        name.prepend(QLatin1Char('_')); // else hidden
    // A name that the disk takes unchanged stays as it is. Any other one, also one that began with
    // a dot, gets the class's number in hex behind it. That number is made from the name alone,
    // while session.courseId includes the disk.
    return name == room ? name : name + QLatin1Char(' ') + QString::number(courseOf(room), 16);
}

// Callers count on not getting control back: they go on as if the value they checked were good.
[[noreturn]] void refuse(const QString &reason)
{
    fprintf(stderr, "%s\n", qPrintable(reason));
    exit(2);
}

} // namespace

Options Options::fromCommandLine()
{
    // Not among these: "--name" and "--plugin", which Qt takes for itself.
    const QCommandLineOption room(QStringLiteral("room"), QStringLiteral("Name of the class."),
        QStringLiteral("name"), QStringLiteral("Biology 7b"));
    const QCommandLineOption name(QStringLiteral("user"),
        QStringLiteral("Name of the user. Students and assistants are known by number and name."),
        QStringLiteral("name"));
    const QCommandLineOption seat(QStringLiteral("student"),
        QStringLiteral("Come as the student with this number, in place of the teacher."),
        QStringLiteral("number"), QStringLiteral("0"));
    const QCommandLineOption students(QStringLiteral("students"),
        QStringLiteral("How many students the teacher starts."), QStringLiteral("count"),
        QStringLiteral("1"));
    const QCommandLineOption assistant(
        QStringLiteral("assistant"), QStringLiteral("Come as an assistant, with the number of --student."));
    const QCommandLineOption leader(
        QStringLiteral("leader"), QStringLiteral("Come as the leader of a group of students."));
    const QCommandLineOption client(QStringLiteral("client"),
        QStringLiteral("Come with a further client of the user: 1 for his second one."),
        QStringLiteral("number"), QStringLiteral("0"));
    const QCommandLineOption phone(QStringLiteral("phone"), QStringLiteral("Come with a phone."));
    const QCommandLineOption electronic(QStringLiteral("electronic"),
        QStringLiteral("An electronic classroom: large controls, for a board that is touched."));
    const QCommandLineOption tablet(QStringLiteral("tablet"), QStringLiteral("A class on tablets."));
    const QCommandLineOption disk(QStringLiteral("disk"),
        QStringLiteral("Open the cloud disk on a folder of your own, in place of the sample lesson."),
        QStringLiteral("folder"));
    const QCommandLineOption plugin(QStringLiteral("courseware"), QStringLiteral("The courseware plugin."),
        QStringLiteral("file"), PluginHost::defaultPath());
    const QCommandLineOption cloud(QStringLiteral("cloud"),
        QStringLiteral("Use the cloud at this address, in place of the one on this computer."),
        QStringLiteral("address"));
    const QCommandLineOption picture(QStringLiteral("picture"),
        QStringLiteral("Open two files, save a picture of the screen, and end."), QStringLiteral("file"));

    const QCommandLineOption records(
        QStringLiteral("records"), QStringLiteral("Print what the windows do, for developers."));

    QCommandLineParser parser;
    parser.setApplicationDescription(QStringLiteral("Opens a class."));
    parser.addHelpOption();
    parser.addOptions({room, name, seat, assistant, leader, client, phone, students, electronic, tablet, disk,
        plugin, cloud, picture, records});
    // Needs the application object to exist already. Unknown options and missing values end the
    // program in here.
    parser.process(*QCoreApplication::instance());

    // The parser itself accepts loose words. For --room Biology 7b without quotes, the class would
    // be called "Biology" and the "7b" would go unnoticed.
    if (!parser.positionalArguments().isEmpty())
        refuse(QStringLiteral("\"%1\" belongs to no option").arg(parser.positionalArguments().first()));

    // Both ends of the range are allowed. Text that is no number, also an empty one, is refused
    // like a number outside it.
    const auto number = [&parser](const QCommandLineOption &option, int highest) {
        bool ok;
        const int value = parser.value(option).toInt(&ok);
        if (!ok || value < 0 || value > highest)
            refuse(
                QStringLiteral("--%1 takes a number from 0 to %2").arg(option.names().first()).arg(highest));
        return value;
    };

    Options options;
    options.seat = number(seat, 99);
    options.students = number(students, 8);
    options.isElectronic = parser.isSet(electronic);
    options.diskPath = parser.value(disk);
    if (!options.diskPath.isEmpty() && !QFileInfo(options.diskPath).isDir())
        refuse(QStringLiteral("--disk: there is no folder \"%1\"").arg(options.diskPath));
    // Made absolute because forStudent() hands it on to a process that may have another working
    // directory.
    options.pluginPath = QFileInfo(parser.value(plugin)).absoluteFilePath();
    options.cloudAddress = parser.value(cloud);
    options.picturePath = parser.value(picture);
    options.printsRecords = parser.isSet(records);

    ClassroomSession &session = options.session;
    options.className = parser.value(room);
    session.room = options.className;
    if (!options.diskPath.isEmpty()) { // a class shows the files of one disk
        // The canonical path has no links or relative parts, so different ways to write one folder
        // lead to the same class. It would be empty for a missing folder, which has been refused
        // above.
        const QString disk = QFileInfo(options.diskPath).canonicalFilePath();
        session.room += QLatin1Char('\n') + disk;
        options.classFolder = disk + QLatin1Char('/') + folderOf(options.className);
    }
    session.classroomName = cleanName(options.className);
    if (session.classroomName.isEmpty())
        refuse(QStringLiteral("--room needs a name that can be read"));
    // Seat 0 decides first: without --student the user is the teacher, even with --assistant.
    session.role = options.seat == 0 ? ClassroomSession::Teacher
        : parser.isSet(assistant)    ? ClassroomSession::Assistant
                                     : ClassroomSession::Student;
    session.isGroupLeader = parser.isSet(leader);
    session.clientId = uchar(number(client, 9));
    session.clientType = parser.isSet(phone) ? ClassroomSession::Phone : ClassroomSession::Computer;
    session.isTablet = parser.isSet(tablet);
    session.userName = cleanName(parser.value(name));
    // This has to come before idOf(), which compares the name with that of the seat: student 3
    // without a name of his own gets 1003.
    if (session.userName.isEmpty())
        session.userName = nameOf(options.seat);
    session.userId = idOf(session.role, options.seat, session.userName);
    session.type = LimitedClassroom;
    session.classroomId = 1;
    session.courseId = courseOf(session.room);
    session.schoolId = 1;
    return options;
}

QString Options::nameOf(int seat)
{
    // Seats count from 1 and the list from 0. After the eighth name it begins again, so seat 9 is
    // called like seat 1.
    return seat == 0 ? QStringLiteral("Clara Weiss") : StudentNames.at((seat - 1) % StudentNames.size());
}

// Hands on className and not session.room, as the student's process adds the disk by itself and
// then arrives at the same course id. The user's name, client and picture are left out: they
// concern this process only.
QStringList Options::forStudent(int number) const
{
    QStringList arguments{QStringLiteral("--student"), QString::number(number),
        QStringLiteral("--room=") + className, QStringLiteral("--courseware=") + pluginPath,
        QStringLiteral("--cloud=") + cloudAddress};
    if (isElectronic)
        arguments += QStringLiteral("--electronic");
    if (session.isTablet)
        arguments += QStringLiteral("--tablet");
    if (printsRecords)
        arguments += QStringLiteral("--records");
    if (!diskPath.isEmpty())
        arguments += QStringLiteral("--disk=") + QFileInfo(diskPath).absoluteFilePath();
    return arguments;
}
