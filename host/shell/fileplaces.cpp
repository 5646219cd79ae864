/*
 * Describes the places where files are found outside a class and opens a file in the way that
 * belongs to its place. FilePlace::all() builds the table for a kind of user and gives each place
 * one of the open functions below as a plain function pointer, so they share one signature. The
 * caller takes the files of a place from filesIn() and passes that same array back in a Choice,
 * with the index of the chosen one. From there the function picks a call of the courseware
 * manager, and with it the owner, source and rights that go along. Homework has extra steps, in
 * which a student may be asked whether to hand in a board.
 */
#include "fileplaces.h"

#include <KvoBase/contentversion.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/responsepod.h>
#include <KvoBasicWidgets/kvomessagebox.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/simplemessagepopup.h>

#include <QFileInfo>
#include <QJsonDocument>
#include <QJsonObject>
#include <QMimeDatabase>
#include <QPushButton>
#include <QUrl>

namespace {

using Choice = FilePlace::Choice;

constexpr int School = 1;
constexpr quint64 Colleague = 999; // nobody here; he has sent the files of the chat, and owns the school's
// The numbers themselves go to the courseware, as an argument or as "fileSource" in JSON, so they
// can't be renumbered here.
enum Source { Elsewhere = 0, OwnDisk = 1, AuthorisedResource = 2, OrganisationDisk = 8 };

// The fields of an entry that the calls below need. An id may come as a number or as a string;
// whatever is missing becomes 0 or an empty name.
struct File
{
    explicit File(const QJsonObject &entry)
        : id(entry.value(QStringLiteral("userFileId")).toVariant().toULongLong())
        , owner(entry.value(QStringLiteral("ownerUid")).toVariant().toULongLong())
        , name(entry.value(QStringLiteral("fileName")).toString())
        , size(entry.value(QStringLiteral("fileSize")).toInt())
    { }
    // The index counts in choice.files, so whoever changes that array must keep its order.
    explicit File(const Choice &choice)
        : File(choice.files.at(choice.index).toObject())
    { }

    quint64 id;
    quint64 owner;
    QString name;
    int size;
};

// Only arrays and objects have a text here; any other value would come out as an empty object.
QString toText(const QJsonValue &value)
{
    const QJsonDocument json
        = value.isArray() ? QJsonDocument(value.toArray()) : QJsonDocument(value.toObject());
    return QString::fromUtf8(json.toJson(QJsonDocument::Compact));
}

// The owner is a parameter because school files and resources go under Colleague, not under the
// owner in their entry. The course id is passed only for a class file, and the school only for the
// organisation's disk.
void preview(ICoursewareMgr &manager, const Choice &choice, Source source, quint64 owner,
    bool isClassFile = false, quint64 rights = 0)
{
    const File file(choice);
    constexpr int Allowed = 1;
    manager.previewFile(file.id, owner, file.name, isClassFile, isClassFile ? choice.courseId : 0, Allowed,
        source, choice.window, 0, 0, file.id, file.size, QString(), QString(), QString(), 1, 0, 0, 0, School,
        0, QString(), source == OrganisationDisk ? School : 0, rights, 0);
}

// With the files beside it: the user turns from one picture to the next.
void openOwn(ICoursewareMgr &manager, const Choice &choice)
{
    QJsonArray files;
    for (const QJsonValue &entry : choice.files) {
        QJsonObject file = entry.toObject();
        file.insert(QStringLiteral("fileSource"), OwnDisk);
        // He goes on in what he has made of a student's board.
        if (File(file).name.endsWith(QLatin1String(".edb"))
            && file.value(QStringLiteral("isSavedByUser")).toBool())
            file.insert(QStringLiteral("ownerUid"), qint64(KvoEngine::CoreEngine::instance()->userId()));
        files.append(file);
    }
    // The index still fits, because the loop has added exactly one file for each entry, in the
    // same order.
    manager.viewFileList(toText(files), choice.index, false, 0, choice.window);
}

void openOfClass(ICoursewareMgr &manager, const Choice &choice)
{
    preview(manager, choice, Elsewhere, File(choice).owner, true);
}

// Indexed by Choice::folder, in the order of the folder names that all() gives the school: folder
// 1, the one to download from, has DownloadAndEdit and Print, and folder 2, to read, has none.
// Change both lists together.
constexpr quint64 FolderRights[] = {
    KvoUtils::ShareAndSave | KvoUtils::DownloadAndEdit | KvoUtils::Print | KvoUtils::Convert,
    KvoUtils::DownloadAndEdit | KvoUtils::Print,
    0,
};

void openOfSchool(ICoursewareMgr &manager, const Choice &choice)
{
    preview(manager, choice, OrganisationDisk, Colleague, false, FolderRights[choice.folder]);
}

// Passes no rights of its own, so they stay at 0, as for a class file.
void openResource(ICoursewareMgr &manager, const Choice &choice)
{
    preview(manager, choice, AuthorisedResource, Colleague);
}

void openFromChat(ICoursewareMgr &manager, const Choice &choice)
{
    const File file(choice);
    manager.openSharedFile(
        file.id, Colleague, file.name, QString(), QString(), QString(), choice.window, School);
}

// Its record comes with the homework: nobody is asked for it. What one writes there is one's own.
void openHomework(ICoursewareMgr &manager, const Choice &choice)
{
    const File file(choice);
    const QJsonObject entry = choice.files.at(choice.index).toObject();
    // The user's own id stands where the owner is expected, also when a teacher opens a student's
    // board. The two transition texts come from the entry and are empty if it has none.
    manager.openHomeworkFile(file.id, KvoEngine::CoreEngine::instance()->userId(), file.name,
        entry.value(QStringLiteral("transitionFiles")).toString(),
        entry.value(QStringLiteral("transitionData")).toString(), QString(), true, choice.window, true,
        QSharedPointer<FilePreviewParamPod>::create());
}

// Only sends the request; the answer comes later to the lambda, which therefore has its own copy
// of the name.
void handInAsItIs(const File &file, QWidget *window)
{
    const auto tell = [name = file.name](const QSharedPointer<ResponsePod> &answer) {
        // The request must have gone through and the server must also have answered with 1;
        // otherwise the user is told that the board isn't handed in yet.
        const bool isTaken = answer->isOk() && answer->pareseErrorNo() == 1;
        SimpleMessagePopup::popupSimpleMessage( // the board opens over the files
            qtTrId(isTaken ? "ID_Desktop_HandedIn" : "ID_Desktop_NotHandedInYet").arg(name), nullptr);
        // The disk is refreshed after a failure as well, not only when the board was taken.
        emit ImSignalObject::instance()->signalRefreshCloudDisk();
    };
    const KvoEngine::CoreEngine *engine = KvoEngine::CoreEngine::instance();
    KvoHttpManager::noSetHeaderCommonPost(
        {{QStringLiteral("UID"), engine->userId()}, {QStringLiteral("userName"), engine->nickname()},
            {QStringLiteral("userFileId"), file.id}, {QStringLiteral("fileName"), file.name}},
        tell, QStringLiteral("desktop/finishedHomework"), KvoHttpManager::Guard::create(0, window), nullptr);
}

// A board that a student has made himself may be homework or not.
void openToHandIn(ICoursewareMgr &manager, const Choice &choice)
{
    const QJsonObject entry = choice.files.at(choice.index).toObject();
    // toInt() gives 0 for a missing value too, so an entry without "fileSource" counts as the
    // student's own.
    const bool isOwn = entry.value(QStringLiteral("fileSource")).toInt() == 0;
    const QString name = File(choice).name;
    // The question is only for a board of his own that isn't handed in yet. A task, a board
    // already handed in or a file of another type opens as homework at once.
    if (!isOwn || entry.value(QStringLiteral("isHandedIn")).toBool()
        || !name.endsWith(QLatin1String(".edb"))) {
        openHomework(manager, choice);
        return;
    }
    // No is the default button, so that nothing is handed in by a hasty Return.
    auto *box = new KvoMessageBox(choice.window, KvoMessageBox::Classroom, qtTrId("ID_Question"),
        qtTrId("ID_Desktop_HandInOwn").arg(name), QMessageBox::Yes | QMessageBox::No, QMessageBox::No);
    box->button(QMessageBox::Yes)->setText(qtTrId("ID_Desktop_HandIn"));
    box->button(QMessageBox::No)->setText(qtTrId("ID_Desktop_OnlyOpen"));
    box->setAttribute(Qt::WA_DeleteOnClose);
    // The answer comes after this function has returned, so the choice is copied. The manager is
    // held by reference and must still exist then. With the window as context, the connection ends
    // when the window is destroyed.
    QObject::connect(box, &KvoMessageBox::buttonClicked, choice.window,
        [&manager, choice](QMessageBox::StandardButton answer) {
            // The board opens without waiting for the server's answer. Once handed in it opens as
            // homework; with any other answer it opens like a file of the user's disk.
            if (answer == QMessageBox::Yes)
                handInAsItIs(File(choice), choice.window);
            (answer == QMessageBox::Yes ? openHomework : openOwn)(manager, choice);
        });
    box->open();
}

// Whose board it is stands in its name, also when the teacher saves it.
void openHandedIn(ICoursewareMgr &manager, const Choice &chosen)
{
    // A copy, because the name in the entry is changed for this opening only; the caller's list
    // keeps the name it had.
    Choice choice = chosen;
    QJsonObject entry = choice.files.at(choice.index).toObject();
    if (entry.value(QStringLiteral("note")) == QLatin1String("given")) { // the task itself
        openOwn(manager, chosen);
        return;
    }
    if (entry.value(QStringLiteral("isHandedIn")).toBool()) {
        const QString student = entry.value(QStringLiteral("ownerName")).toString();
        entry.insert(QStringLiteral("fileName"), nameOfOwnVersion(File(entry).name, student));
        // openHomework() reads the entry from the array again, so the new name must be put back
        // there.
        choice.files.replace(choice.index, entry);
    }
    openHomework(manager, choice);
}

void openAppendix(ICoursewareMgr &manager, const Choice &choice)
{
    QList<QPair<quint64, QString>> files;
    for (const QJsonValue &entry : choice.files) {
        const File file(entry.toObject());
        files.append({file.id, file.name});
    }
    // All files of the list go along in their order, so the index can be passed on as it is.
    manager.openAppendixFileList(files, choice.index, School, choice.courseId, choice.window);
}

void openFromHistory(ICoursewareMgr &manager, const Choice &choice)
{
    const File file(choice);
    // The file is described by a reference in JSON. The ids are cast because QJsonValue has no
    // constructor for unsigned 64-bit numbers.
    manager.openHistoryFile(toText(QJsonObject{
                                {QStringLiteral("referenceType"), OwnDisk},
                                {QStringLiteral("referenceId"), qint64(file.id)},
                                {QStringLiteral("courseId"), qint64(choice.courseId)},
                                {QStringLiteral("fileName"), file.name},
                            }),
        0, choice.window);
}

// A page shows its pictures by their addresses; anything else on it is a file of the class.
void openOfPage(ICoursewareMgr &manager, const Choice &choice)
{
    // Position among the pictures alone, which differs from choice.index once other files lie
    // between. With a.pdf, b.png and c.jpg and the last one chosen, the list has two pictures and
    // the index is 1.
    int index = -1;
    QJsonArray pictures;
    for (int i = 0; i < choice.files.size(); ++i) {
        const QString name = File(choice.files.at(i).toObject()).name;
        const QMimeType type = QMimeDatabase().mimeTypeForFile(name, QMimeDatabase::MatchExtension);
        if (!type.name().startsWith(QLatin1String("image/")))
            continue;
        // Taken before the picture is appended, so the size is the position it is about to get.
        if (i == choice.index)
            index = pictures.size();
        // Encoded, since a name may hold characters with a meaning in an address: "a b.png"
        // becomes "a%20b.png".
        const QString url
            = QStringLiteral("/courseware/") + QString::fromLatin1(QUrl::toPercentEncoding(name));
        pictures.append(QJsonObject{{QStringLiteral("url"), url}});
    }
    // Still -1 when the chosen file is no picture; the pictures gathered are then not used.
    if (index < 0)
        openOfClass(manager, choice);
    else
        manager.imgsView(
            toText(QJsonObject{{QStringLiteral("index"), index}, {QStringLiteral("list"), pictures}}), true,
            choice.window);
}

// The client's menu opens it, not a list of files.
void openOfTeachers(ICoursewareMgr &, const Choice &choice)
{
    emit ImSignalObject::instance()->menuOpenMavoDeskFile(File(choice).id);
}

} // namespace

void FilePlace::offerToHandInAgain(const QJsonObject &board, QWidget *window)
{
    auto *box = new KvoMessageBox(window, KvoMessageBox::Classroom, qtTrId("ID_Question"),
        qtTrId("ID_Desktop_HandInChanged").arg(File(board).name), QMessageBox::Yes | QMessageBox::No,
        QMessageBox::No);
    box->button(QMessageBox::Yes)->setText(qtTrId("ID_Desktop_HandIn"));
    box->setAttribute(Qt::WA_DeleteOnClose);
    // Only Yes does something here; the board isn't opened after either answer. The lambda has its
    // own copy of the board, as the answer comes later.
    QObject::connect(
        box, &KvoMessageBox::buttonClicked, window, [board, window](QMessageBox::StandardButton answer) {
            if (answer == QMessageBox::Yes)
                handInAsItIs(File(board), window);
        });
    box->open();
}

void FilePlace::share(ICoursewareMgr &manager, const QJsonObject &document)
{
    const qint64 id = qint64(File(document).id);
    // The same id goes under both keys.
    manager.shareEdoc(toText(QJsonObject{{QStringLiteral("fileSource"), OwnDisk},
                          {QStringLiteral("userFileId"), id}, {QStringLiteral("fileId"), id}}),
        false, 0);
}

QJsonArray FilePlace::filesIn(const QString &place, const QJsonArray &files)
{
    QJsonArray found;
    int sentFiles = 0; // they lie above the samples
    for (const QJsonValue &entry : files) {
        // "places" maps a place to the file's note there, so one file can lie in several places
        // with a different note in each. An entry without "places", or without this place in it,
        // gives undefined and is left out.
        const QJsonValue note = entry[QStringLiteral("places")][place];
        if (note.isUndefined())
            continue;
        QJsonObject file = entry.toObject();
        file.insert(QStringLiteral("note"), note);
        // Both groups keep their order. If the second and fourth of four files are sent, they are
        // inserted at 0 and 1, and the result is second, fourth, first, third.
        found.insert(note == QLatin1String("sent") ? sentFiles++ : found.size(), file);
    }
    return found;
}

// The order here is the order in the window, which starts with the first place. The role decides
// how homework is opened and whether the teachers' place is there; the texts about a place depend
// on both arguments.
QVector<FilePlace> FilePlace::all(bool isTeacher, bool isOwnFolder)
{
    const auto place = [](const char *id, const char *name, const char *about, auto open) {
        return FilePlace{QLatin1String(id), qtTrId(name), qtTrId(about), {}, open};
    };
    const FilePlace disk = place("disk", "ID_Desktop_PlaceOwn",
        isTeacher ? "ID_Desktop_AboutOwn" : "ID_Desktop_AboutTeachersAndOwn", openOwn);
    const FilePlace chats = place("chats", "ID_Desktop_PlaceChats",
        isOwnFolder ? "ID_Desktop_AboutChats" : "ID_Desktop_AboutChatsAndSamples", openFromChat);
    const char *const aboutHomework = isTeacher
        ? (isOwnFolder ? "ID_Desktop_AboutHandedIn" : "ID_Desktop_AboutHomeworkAndHandedIn")
        : (isOwnFolder ? "ID_Desktop_AboutBoardsToHandIn" : "ID_Desktop_AboutHomework");
    const FilePlace homework
        = place(Homework, "ID_Desktop_PlaceHomework", aboutHomework, isTeacher ? openHandedIn : openToHandIn);
    if (isOwnFolder) // it has no samples of what comes to the others
        return {disk, chats, homework};

    FilePlace school = place("school", "ID_Desktop_PlaceSchool", "ID_Desktop_AboutSchool", openOfSchool);
    // Same order as FolderRights, which is indexed by the position of these names.
    school.folders = QStringList{qtTrId("ID_Desktop_FolderToEdit"), qtTrId("ID_Desktop_FolderToDownload"),
        qtTrId("ID_Desktop_FolderToRead")};
    QVector<FilePlace> places{disk,
        place("class", "ID_Desktop_PlaceClass", "ID_Desktop_AboutClass", openOfClass), school,
        place("resources", "ID_Desktop_PlaceResources", "ID_Desktop_AboutResources", openResource), chats,
        homework, place("notices", "ID_Desktop_PlaceNotices", "ID_Desktop_AboutNotices", openAppendix),
        place("lessons", "ID_Desktop_PlaceLessons", "ID_Desktop_AboutLessons", openFromHistory),
        place("page", "ID_Desktop_PlacePage", "ID_Desktop_AboutPage", openOfPage)};
    if (isTeacher)
        places += place("teachers", "ID_Desktop_PlaceTeachers", "ID_Desktop_AboutTeachers", openOfTeachers);
    return places;
}
