/*
 * Implements the ICoursewareMgr interface as a QObject whose one piece of state is the widget that
 * the client hands over as parent. The constructors are inherited, so an object is made with the
 * same arguments as the base takes. Setting the parent happens right here; the operations that
 * open, close, share or edit files are defined in the source file.
 */
#pragma once

#include <KvoUtils/icoursewaremgr.h>

#include <QPointer>

// Shows files outside a class, each in a window of its own. The client finds it in the object pool.
class CoursewarePreviewMgr final : public ICoursewareMgr
{
    Q_OBJECT

public:
    using ICoursewareMgr::ICoursewareMgr;

    // Takes no ownership. A later call replaces the widget, and null clears it.
    void setParentWidget(QWidget *parent) override { m_parentWidget = parent; }
    // Marked override like the rest, so a change of the signature in ICoursewareMgr stops the
    // build here instead of leaving a method that callers through the interface never reach.
    void previewFile(quint64 userFileId, quint64 ownerUid, const QString &fileName, bool isClassFile,
        quint64 courseId, int allowOperate, int sourceKind, QWidget *parent, int alias, int createEppt,
        quint64 sourceId, int fileSize, QString resourceName, QString schoolUidList, QString userFileName,
        int addRecent, int referenceType, quint64 folderId, int startFolderId, int sid, int type,
        QString epptVersion, quint64 organizationDiskId, quint64 orgAuthInfo, int from) override;
    void openSharedFile(quint64 userFileId, quint64 ownerUid, const QString &fileName,
        const QString &localFilePath, const QString &shareText1, const QString &shareText2, QWidget *parent,
        int sid) override;
    void openAppendixFile(
        quint64 fileId, QString fileName, int sid, quint64 courseId, QWidget *parent) override;
    void openAppendixFileList(
        QList<QPair<quint64, QString>> files, int index, int sid, quint64 courseId, QWidget *parent) override;
    void closeSharedFile(quint64 userFileId, quint64 ownerUid, const QString &message) override;
    void openHomeworkFile(quint64 userFileId, quint64 ownerUid, const QString &fileName,
        const QString &transitionFiles, const QString &transitionData, const QString &fileUrl,
        bool allowOperate, QWidget *parent, bool homeworkFlag,
        QSharedPointer<FilePreviewParamPod> previewParams) override;
    void viewFileList(QString files, int index, bool isClassFile, quint64 courseId, QWidget *parent) override;
    void imgsView(QString json, bool isVisiblePrint, QWidget *fromWidget) override;
    void openEdbEditor(bool isClassFile, quint64 courseId, quint64 folderId, int sourceKind,
        quint64 organizationDiskId, int sid) override;
    void shareEdoc(QString json, bool isClassFile, quint64 courseId) override;
    void openHistoryFile(QString json, int type, QWidget *parent) override;
    void openLocalPdfFile(QString json, QWidget *parent) override;
    void openExamImageEditor(QString json, bool flag, QWidget *parent) override;

private:
    // Turns null by itself when the widget is destroyed, so it has to be tested before each use,
    // but never dangles.
    QPointer<QWidget> m_parentWidget;
};
