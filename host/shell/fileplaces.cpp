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

#include <algorithm>

namespace {

using Choice = FilePlace::Choice;

constexpr int School = 1;
constexpr quint64 Course = 1;
constexpr quint64 Colleague = 1001; // who has sent the files of the chat, and owns the school's
enum Source { Elsewhere = 0, OwnDisk = 1, AuthorisedResource = 2, OrganisationDisk = 8 };

struct File
{
    explicit File(const QJsonObject &entry)
        : id(entry.value(QStringLiteral("userFileId")).toVariant().toULongLong())
        , name(entry.value(QStringLiteral("fileName")).toString())
        , size(entry.value(QStringLiteral("fileSize")).toInt())
    { }
    explicit File(const Choice &choice)
        : File(choice.files.at(choice.index).toObject())
    { }

    quint64 id;
    QString name;
    int size;
};

QString toText(const QJsonValue &value)
{
    const QJsonDocument json
        = value.isArray() ? QJsonDocument(value.toArray()) : QJsonDocument(value.toObject());
    return QString::fromUtf8(json.toJson(QJsonDocument::Compact));
}

void preview(ICoursewareMgr &manager, const Choice &choice, Source source, quint64 owner,
    bool isClassFile = false, quint64 rights = 0)
{
    const File file(choice);
    constexpr int Allowed = 1;
    manager.previewFile(file.id, owner, file.name, isClassFile, isClassFile ? Course : 0, Allowed, source,
        choice.window, 0, 0, file.id, file.size, QString(), QString(), QString(), 1, 0, 0, 0, School, 0,
        QString(), source == OrganisationDisk ? School : 0, rights, 0);
}

// With the files beside it: the user turns from one picture to the next.
void openOwn(ICoursewareMgr &manager, const Choice &choice)
{
    QJsonArray files;
    for (const QJsonValue &entry : choice.files) {
        QJsonObject file = entry.toObject();
        file.insert(QStringLiteral("fileSource"), OwnDisk);
        files.append(file);
    }
    manager.viewFileList(toText(files), choice.index, false, 0, choice.window);
}

void openOfClass(ICoursewareMgr &manager, const Choice &choice)
{
    preview(manager, choice, Elsewhere, Colleague, true);
}

constexpr quint64 FolderRights[] = {
    KvoUtils::ShareAndSave | KvoUtils::DownloadAndEdit | KvoUtils::Print | KvoUtils::Convert,
    KvoUtils::DownloadAndEdit | KvoUtils::Print,
    0,
};

void openOfSchool(ICoursewareMgr &manager, const Choice &choice)
{
    preview(manager, choice, OrganisationDisk, Colleague, false, FolderRights[choice.folder]);
}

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

// Its record comes with the homework: nobody is asked for it.
void openHomework(ICoursewareMgr &manager, const Choice &choice)
{
    const File file(choice);
    const QJsonObject entry = choice.files.at(choice.index).toObject();
    manager.openHomeworkFile(file.id, Colleague, file.name,
        entry.value(QStringLiteral("transitionFiles")).toString(),
        entry.value(QStringLiteral("transitionData")).toString(), QString(), true, choice.window, true,
        QSharedPointer<FilePreviewParamPod>::create());
}

void handInAsItIs(const Choice &choice)
{
    const File file(choice);
    const auto tell = [name = file.name](const QSharedPointer<ResponsePod> &answer) {
        const bool isTaken = answer->isOk() && answer->pareseErrorNo() == 1;
        SimpleMessagePopup::popupSimpleMessage( // the board opens over the files
            qtTrId(isTaken ? "ID_Desktop_HandedIn" : "ID_Desktop_NotHandedInYet").arg(name), nullptr);
        emit ImSignalObject::instance()->signalRefreshCloudDisk();
    };
    const KvoEngine::CoreEngine *engine = KvoEngine::CoreEngine::instance();
    KvoHttpManager::noSetHeaderCommonPost(
        {{QStringLiteral("UID"), engine->userId()}, {QStringLiteral("userName"), engine->nickname()},
            {QStringLiteral("userFileId"), file.id}, {QStringLiteral("fileName"), file.name}},
        tell, QStringLiteral("desktop/finishedHomework"), KvoHttpManager::Guard::create(0, choice.window),
        nullptr);
}

// A board that a student has made himself may be homework or not.
void openToHandIn(ICoursewareMgr &manager, const Choice &choice)
{
    const QJsonObject entry = choice.files.at(choice.index).toObject();
    const bool isOwn = entry.value(QStringLiteral("fileSource")).toInt() == 0;
    const QString name = File(choice).name;
    if (!isOwn || entry.value(QStringLiteral("isHandedIn")).toBool()
        || !name.endsWith(QLatin1String(".edb"))) {
        openHomework(manager, choice);
        return;
    }
    auto *box = new KvoMessageBox(choice.window, KvoMessageBox::Classroom, qtTrId("ID_Question"),
        qtTrId("ID_Desktop_HandInOwn").arg(name), QMessageBox::Yes | QMessageBox::No, QMessageBox::No);
    box->button(QMessageBox::Yes)->setText(qtTrId("ID_Desktop_HandIn"));
    box->button(QMessageBox::No)->setText(qtTrId("ID_Desktop_OnlyOpen"));
    box->setAttribute(Qt::WA_DeleteOnClose);
    QObject::connect(box, &KvoMessageBox::buttonClicked, choice.window,
        [&manager, choice](QMessageBox::StandardButton answer) {
            if (answer == QMessageBox::Yes)
                handInAsItIs(choice);
            (answer == QMessageBox::Yes ? openHomework : openOwn)(manager, choice);
        });
    box->open();
}

// Whose board it is stands in its name, also when the teacher saves it.
void openHandedIn(ICoursewareMgr &manager, const Choice &chosen)
{
    Choice choice = chosen;
    QJsonObject entry = choice.files.at(choice.index).toObject();
    if (entry.value(QStringLiteral("isHandedIn")).toBool()) {
        const QString student = entry.value(QStringLiteral("ownerName")).toString();
        entry.insert(QStringLiteral("fileName"), nameOfOwnVersion(File(entry).name, student));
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
    manager.openAppendixFileList(files, choice.index, School, Course, choice.window);
}

void openFromHistory(ICoursewareMgr &manager, const Choice &choice)
{
    const File file(choice);
    manager.openHistoryFile(toText(QJsonObject{
                                {QStringLiteral("referenceType"), OwnDisk},
                                {QStringLiteral("referenceId"), qint64(file.id)},
                                {QStringLiteral("courseId"), qint64(Course)},
                                {QStringLiteral("fileName"), file.name},
                            }),
        0, choice.window);
}

// A page shows its pictures by their addresses; anything else on it is a file of the class.
void openOfPage(ICoursewareMgr &manager, const Choice &choice)
{
    int index = -1;
    QJsonArray pictures;
    for (int i = 0; i < choice.files.size(); ++i) {
        const QString name = File(choice.files.at(i).toObject()).name;
        const QMimeType type = QMimeDatabase().mimeTypeForFile(name, QMimeDatabase::MatchExtension);
        if (!type.name().startsWith(QLatin1String("image/")))
            continue;
        if (i == choice.index)
            index = pictures.size();
        const QString url
            = QStringLiteral("/courseware/") + QString::fromLatin1(QUrl::toPercentEncoding(name));
        pictures.append(QJsonObject{{QStringLiteral("url"), url}});
    }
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

void FilePlace::share(ICoursewareMgr &manager, const QJsonObject &document)
{
    const qint64 id = qint64(File(document).id);
    manager.shareEdoc(toText(QJsonObject{{QStringLiteral("fileSource"), OwnDisk},
                          {QStringLiteral("userFileId"), id}, {QStringLiteral("fileId"), id}}),
        false, 0);
}

QJsonArray FilePlace::filesFrom(const QJsonArray &disk) const
{
    QJsonArray files;
    int sentFiles = 0;
    for (const QJsonValue &entry : disk) {
        const bool isSent = hasSent && entry[QStringLiteral("isSent")].toBool();
        const bool isOfLesson = hasLesson
            && (!entry[QStringLiteral("isOwn")].toBool()
                || folders.contains(entry[QStringLiteral("folderName")].toString()));
        const bool isOfClass = hasOfClass && entry[QStringLiteral("isOfClass")].toBool();
        const QString name = entry[QStringLiteral("fileName")].toString();
        // The teacher's boards are listed under "Homework", what other students have saved isn't.
        const bool isOthersBoard
            = entry[QStringLiteral("fileSource")].toInt() != 0 && name.endsWith(QLatin1String(".edb"));
        const bool isClassmates = entry[QStringLiteral("isClassmates")].toBool();
        const bool isElsewhere = isClassmates ? hasHandedIn : isOthersBoard && !hasTasks;
        const bool isHere = (hasOwn || isSent || isOfLesson || isOfClass) && !isElsewhere;
        if (!isHere || (!suffixes.isEmpty() && !suffixes.contains(QFileInfo(name).suffix())))
            continue;
        QJsonObject file = entry.toObject();
        if (isSent) {
            file.insert(QStringLiteral("ownerName"), file.value(QStringLiteral("senderName")));
            file.remove(QStringLiteral("folderName")); // of the sender
        }
        files.insert(isSent ? sentFiles++ : files.size(), file);
    }
    return files;
}

QVector<FilePlace> FilePlace::all(bool isTeacher, bool isOwnFolder)
{
    const QStringList papers{QStringLiteral("pdf"), QStringLiteral("docx"), QStringLiteral("xlsx")};
    const QStringList lesson = papers + QStringList{QStringLiteral("pptx"), QStringLiteral("edb")};
    // What a teacher writes on a board is for all: such boards are on the disk.
    const QStringList homework = isTeacher ? papers : lesson;
    const QStringList material = papers + QStringList{QStringLiteral("mp3"), QStringLiteral("mp4")};
    const QStringList page{QStringLiteral("png"), QStringLiteral("jpg"), QStringLiteral("pdf")};
    const QStringList folders{qtTrId("ID_Desktop_FolderToEdit"), qtTrId("ID_Desktop_FolderToDownload"),
        qtTrId("ID_Desktop_FolderToRead")};

    QVector<FilePlace> places{
        {qtTrId("ID_Desktop_PlaceOwn"),
            qtTrId(isTeacher ? "ID_Desktop_AboutOwn" : "ID_Desktop_AboutTeachersAndOwn"), {}, {}, openOwn,
            true},
        {qtTrId("ID_Desktop_PlaceClass"), qtTrId("ID_Desktop_AboutClass"), lesson, {}, openOfClass},
        {qtTrId("ID_Desktop_PlaceSchool"), qtTrId("ID_Desktop_AboutSchool"), {}, folders, openOfSchool},
        {qtTrId("ID_Desktop_PlaceResources"), qtTrId("ID_Desktop_AboutResources"), material, {},
            openResource},
        {qtTrId("ID_Desktop_PlaceChats"),
            qtTrId(isOwnFolder ? "ID_Desktop_AboutChats" : "ID_Desktop_AboutChatsAndSamples"), {}, {},
            openFromChat, false, false, true},
        {qtTrId("ID_Desktop_PlaceHomework"),
            qtTrId(isTeacher ? "ID_Desktop_AboutHomeworkAndHandedIn" : "ID_Desktop_AboutHomework"), homework,
            {}, isTeacher ? openHandedIn : openToHandIn, !isTeacher, true},
        {qtTrId("ID_Desktop_PlaceNotices"), qtTrId("ID_Desktop_AboutNotices"), papers, {}, openAppendix},
        {qtTrId("ID_Desktop_PlaceLessons"), qtTrId("ID_Desktop_AboutLessons"), lesson, {}, openFromHistory},
        {qtTrId("ID_Desktop_PlacePage"), qtTrId("ID_Desktop_AboutPage"), page, {}, openOfPage},
    };
    places.first().hasTasks = isTeacher;
    places[1].hasOfClass = true;
    if (isTeacher)
        places.append({qtTrId("ID_Desktop_PlaceTeachers"), qtTrId("ID_Desktop_AboutTeachers"), material, {},
            openOfTeachers});
    if (!isOwnFolder)
        return places;

    const auto isEmpty
        = [](const FilePlace &place) { return !place.hasOwn && !place.hasHandedIn && !place.hasSent; };
    places.erase(std::remove_if(places.begin(), places.end(), isEmpty), places.end());
    for (FilePlace &place : places) {
        place.hasLesson = false;
        if (!place.hasHandedIn)
            continue;
        place.about = qtTrId(isTeacher ? "ID_Desktop_AboutHandedIn" : "ID_Desktop_AboutBoardsToHandIn");
        place.suffixes = QStringList{QStringLiteral("edb")};
    }
    return places;
}
