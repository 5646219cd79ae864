#pragma once

#include <KvoUtils/filepreviewparampod.h>

#include <QPointer>
#include <QSharedPointer>
#include <QString>
#include <QWidget>

// Names one opened file, from the open request to the window that shows it.
struct FileKey
{
    // How the file was named.
    enum Kind {
        CloudFile = 0,
        SharedFile = 1,
        HomeworkFile = 2,
        JsonVideo = 3,
        AppendixFile = 4, // named by sourceId
        LocalBoard = 5,
        LocalFile = 6, // named by sourceId
    };

    // Where a cloud-disk file comes from.
    enum Source {
        OwnDisk = 1,
        AuthorisedResource = 2,
        ResourceCentre = 3,
        LessonPackage = 4,
        MavoDesk = 5, // the teachers' resource service
        Reference = 6, // to a file elsewhere: see the preview parameters
        Popup = 7, // a box of the client that offers the file
        OrganisationDisk = 8,
    };

    // What a reference may lead to beside a Source: files that somebody shares.
    enum SharedReference { SharedFileReference = 6, OtherSharedReference = 7 };

    explicit FileKey(qint32 kind = CloudFile, quint64 userFileId = 0, quint64 ownerUid = 0,
        quint64 fileOwnerUid = 0, bool allowOperate = true, bool isClassFile = false, quint64 courseId = 0,
        qint32 sourceKind = 0, QWidget *parentWidget = nullptr, bool homeworkFlag = false,
        qint32 shareFlag = 0, qint32 createEppt = 0, quint64 sourceId = 0, qint32 fileSize = 0,
        const QString &extraText1 = QString(""), const QString &extraText2 = QString(""),
        const QString &fileName = QString(""), const QString &fileType = QString(""),
        QSharedPointer<FilePreviewParamPod> previewParams = {});

    // Orders by what names the file: kind, id and owner. Keys that differ in the rest only are equal.
    bool operator<(const FileKey &other) const;

    // The file is named by sourceId, not by userFileId.
    bool isSourceForm() const;
    int referenceSourceKind() const; // a Source or SharedReference; 0 when the file is no reference
    // Also through a reference.
    bool comesFrom(Source source) const;

    qint32 kind;
    quint64 userFileId;
    quint64 ownerUid;
    quint64 fileOwnerUid; // as the opener knows it
    bool allowOperate;
    bool isClassFile;
    quint64 courseId;
    qint32 sourceKind; // a Source, among others
    QPointer<QWidget> parentWidget; // asked for the file
    bool homeworkFlag;
    qint32 shareFlag;
    qint32 createEppt;
    quint64 sourceId; // the underlying cloud file
    qint32 fileSize;
    QString extraText1;
    QString extraText2;
    QString fileName;
    QString fileType; // such as "kvo-pdf"; empty until the cloud told it
    bool isExpansionScreen = false;
    qint32 expansionScreenNo = 1;
    QSharedPointer<FilePreviewParamPod> previewParams;
    QString extraText3 = QString("");
};

Q_DECLARE_METATYPE(FileKey)

// The cloud file of a window: its file id begins with that number and a "-". 0 when there is none.
quint64 userFileIdOf(const QString &windowFileId);
