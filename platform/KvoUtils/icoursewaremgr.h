/*
 * Declares what the client offers for looking at files outside a class: calls that open, list,
 * edit or close them, and signals that bring results back. The calls are pure virtual, so an
 * implementer must supply them all; the signals get their bodies from moc and take no place in the
 * order of virtual functions. Many requests travel as text, in which the compiler can't check the
 * fields.
 */
#pragma once

#include <QJsonObject>
#include <QObject>
#include <QPair>
#include <QSharedPointer>

#include "filepreviewparampod.h"

// Passed on here by shared pointer alone, so its definition isn't needed.
class OpaqueCommonPod;

// The client's way to look at files outside a class. The order of the operations is part of the interface.
class ICoursewareMgr : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    virtual void setParentWidget(QWidget *parent) = 0;
    // Long runs of neighbouring integers convert into one another: exchanging alias and
    // createEppt, or sid and type, still compiles. Check a call position by position.
    virtual void previewFile(quint64 userFileId, quint64 ownerUid, const QString &fileName, bool isClassFile,
        quint64 courseId, int allowOperate, int sourceKind, QWidget *parent, int alias, int createEppt,
        quint64 sourceId, int fileSize, QString resourceName, QString schoolUidList, QString userFileName,
        int addRecent, int referenceType, quint64 folderId, int startFolderId, int sid, int type,
        QString epptVersion, quint64 organizationDiskId, quint64 orgAuthInfo, int from)
        = 0;
    virtual void openSharedFile(quint64 userFileId, quint64 ownerUid, const QString &fileName,
        const QString &localFilePath, const QString &shareText1, const QString &shareText2, QWidget *parent,
        int sid)
        = 0;
    virtual void openAppendixFile(
        quint64 fileId, QString fileName, int sid, quint64 courseId, QWidget *parent)
        = 0;
    // Takes ids and names as typed pairs, while viewFileList() below takes its files as one
    // string.
    virtual void openAppendixFileList(
        QList<QPair<quint64, QString>> files, int index, int sid, quint64 courseId, QWidget *parent)
        = 0;
    virtual void closeSharedFile(quint64 userFileId, quint64 ownerUid, const QString &message) = 0;
    // The parameters are shared with the caller: an implementer that changes them changes the
    // caller's values too, and should copy the pod first if that isn't meant.
    virtual void openHomeworkFile(quint64 userFileId, quint64 ownerUid, const QString &fileName,
        const QString &transitionFiles, const QString &transitionData, const QString &fileUrl,
        bool allowOperate, QWidget *parent, bool homeworkFlag,
        QSharedPointer<FilePreviewParamPod> previewParams)
        = 0;
    virtual void viewFileList(QString files, int index, bool isClassFile, quint64 courseId, QWidget *parent)
        = 0;
    virtual void imgsView(QString json, bool isVisiblePrint, QWidget *fromWidget) = 0;
    virtual void openEdbEditor(bool isClassFile, quint64 courseId, quint64 folderId, int sourceKind,
        quint64 organizationDiskId, int sid)
        = 0;
    virtual void shareEdoc(QString json, bool isClassFile, quint64 courseId) = 0;
    virtual void openHistoryFile(QString json, int type, QWidget *parent) = 0;
    virtual void openLocalPdfFile(QString json, QWidget *parent) = 0;
    virtual void openExamImageEditor(QString json, bool flag, QWidget *parent) = 0;

signals:
    void signalCommitExamEditImgs(QJsonObject images);
    // A queued connection to this signal needs the pointer type registered with Qt's meta-type
    // system.
    void signalCoursewarePreviewFinished(QSharedPointer<OpaqueCommonPod> context);
    void signalSaveHomeworkEdb(QString fileId, QString fileName, QString path);
};
