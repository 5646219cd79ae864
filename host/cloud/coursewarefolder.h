#pragma once

#include "cloudmessages.h"
#include "folderway.h"

#include <QJsonObject>
#include <QSet>
#include <QStringList>
#include <QVector>

#include <functional>
#include <memory>

class QJsonArray;
class QTemporaryDir;
struct ListedFile;

// Folders of courseware as the cloud disk of the user: lists its files, describes them to the client and
// hands them out.
//
// Courseware that the service has converted is a folder with the pages and files that came of it. Beside it,
// or beside a file, "NAME.record" may hold the record that the service keeps of it: its type and outputs as
// JSON, with paths that begin with NAME. Without one the type is that of the file's name. Records of what
// clients have saved lie in a folder of their own.
class CoursewareFolder final
{
public:
    struct File
    {
        quint64 id; // stays with the name on the disk
        QString name; // which the record may have changed
        qint64 size; // bytes; 0 for a folder
        QString path;
        QJsonObject record; // as the service keeps it; empty: it follows from the name
        bool isOwn = false; // saved by clients, and no part of the lesson
        QString corrector = {}; // of a board that was handed in: the teacher who has written on it since
        bool isChanged = false; // by the student who has made it, since it was handed in
        bool isGiven = false; // by a teacher to the class
        quint64 owner() const; // the user who has saved it first; 0: nobody
        quint64 savedBy() const; // who has made it, also of another one's; 0: nobody

        QJsonObject fullRecord() const;
        QString recordText(const QByteArray &server) const; // for clients of "http://127.0.0.1:8280"
    };

    // Where clients save: the folder itself stays as it is, but what is saved stands before its file of the
    // same name. Only a user's own folder also takes what its teacher saves for herself. By default only
    // until the last copy of this object goes.
    struct Place
    {
        QString files;
        QString records;
    };

    explicit CoursewareFolder(const QString &folder, const Place &saved = {});
    // The sample lesson, and what the service itself answers to it: see host/samples.
    static CoursewareFolder sample(const Place &saved = {});
    // The same service with the user's own files in place of the lesson.
    static CoursewareFolder sampleWithFiles(const QString &folder, const Place &saved = {});

    // This user owns the files that nobody has saved here. Without a teacher each user sees them as his own.
    void setTeacher(quint64 uid) { m_teacher = uid; }

    static quint64 idOf(const QString &fileName);
    static quint64 idIn(const QString &idOrPath); // "/courseware/Map.edb", as clients load it

    QVector<File> files() const;
    QJsonArray listing(quint64 user) const; // as the user's client lists them; sizes in kilobytes

    // All that a desktop shows: "files" and "handedIn", with the service's record of each, as homework needs
    // it, and the places under which it is listed: see isShown(). Of boards that they have handed in students
    // get their own copies, teachers those of all.
    QJsonObject lists(quint64 user, bool isTeacher, const QString &server) const;

    CloudAnswer answer(const CloudRequest &request) const;
    // A folder is a CloudServer::Handler itself.
    CloudAnswer operator()(const CloudRequest &request) const { return answer(request); }

    // --- For the routes

    // A request about one file says in one of these fields which.
    using FileAnswer = std::function<CloudAnswer(const File &)>;
    CloudAnswer ofFile(const CloudRequest &request, const FileAnswer &answer,
        const QStringList &idFields = {"userFileId", "fileId", "originId", "orgFileId", "fileIds"}) const;
    CloudAnswer serviceAnswer(const QString &path) const; // which never changes
    CloudAnswer listAll(const CloudRequest &request) const;
    CloudAnswer findFile(const CloudRequest &request) const;
    CloudAnswer addFile(const CloudRequest &request) const;
    CloudAnswer copyFile(const File &file, const CloudRequest &request) const;
    CloudAnswer convertFile(const File &file, const CloudRequest &request) const;
    CloudAnswer replaceFile(const File &file, const CloudRequest &request) const;
    CloudAnswer sendFile(CloudRequest request) const; // to chats

private:
    QJsonArray listing(const QVector<File> &files, quint64 user) const;
    quint64 ownerOf(const File &file, quint64 user) const; // as this user sees it
    QSet<quint64> teachers() const; // all others are students
    bool isOfUser(const CloudAnswer &answer) const; // a file that somebody has given to the cloud
    CloudAnswer serve(const CloudRequest &request) const;
    struct Viewer;
    ListedFile seenBy(const Viewer &viewer, const File &file) const;
    enum Listed { DiskFiles, Copies }; // of boards that were handed in
    QJsonArray withRecords(
        Listed what, const QVector<File> &files, const Viewer &viewer, const QString &server) const;
    QVector<File> allFiles() const; // with those that aren't listed: their names begin with a dot
    CloudAnswer content(const QString &path) const;
    static QSet<QString> &comingFiles(); // names of those that are still being written; of each server
    QString nameToStore(const QString &wantedName, quint64 owner) const;
    QString freeName(const QString &wantedName) const;
    ChosenFolder chosenFolder(const CloudRequest &request) const;
    quint64 ownerOfNew(const CloudRequest &request, const File *source) const; // null: it is made of nothing
    bool keepRecord(
        const QString &name, QJsonObject record, const CloudRequest &request, quint64 owner) const;
    QString savedPath(const QString &name) const;
    QString usersFolder() const; // users have made all that lies there
    // Then nobody knows whose a file is: without its record it would be the whole class's.
    bool areRecordsAway() const;

    std::shared_ptr<QTemporaryDir> m_passing; // with what is saved by default
    Place m_saved;
    bool m_hasRecords; // else there was no room for them
    quint64 m_teacher = 0;
    QStringList m_folders; // the first one holds m_saved.files
    QStringList m_serviceFolders;
    bool m_isUsersOwn; // the folder, which only the user makes: what is saved lies in it
};
