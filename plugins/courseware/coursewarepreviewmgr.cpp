/*
 * Each operation passes its own name to notBuilt() and does nothing further: no argument is read,
 * no state changes and no window is made here. The parameters therefore stay unnamed, which also
 * keeps the compiler from warning about unused ones. The methods don't call one another, so no
 * order of calls matters among them.
 */
#include "coursewarepreviewmgr.h"

#include "common/notbuilt.h"

// The types and their order have to stay exactly those of the declaration. With one changed, this
// would define a member that the class doesn't declare, and wouldn't compile.
void CoursewarePreviewMgr::previewFile(quint64, quint64, const QString &, bool, quint64, int, int, QWidget *,
    int, int, quint64, int, QString, QString, QString, int, int, quint64, int, int, int, QString, quint64,
    quint64, int)
{
    notBuilt("previewFile");
}

void CoursewarePreviewMgr::openSharedFile(
    quint64, quint64, const QString &, const QString &, const QString &, const QString &, QWidget *, int)
{
    notBuilt("openSharedFile");
}

void CoursewarePreviewMgr::openAppendixFile(quint64, QString, int, quint64, QWidget *)
{
    notBuilt("openAppendixFile");
}

void CoursewarePreviewMgr::openAppendixFileList(QList<QPair<quint64, QString>>, int, int, quint64, QWidget *)
{
    notBuilt("openAppendixFileList");
}

void CoursewarePreviewMgr::closeSharedFile(quint64, quint64, const QString &)
{
    notBuilt("closeSharedFile");
}

// The shared pointer comes by value, so the parameters gain one owner for the length of the call
// and lose it on return.
void CoursewarePreviewMgr::openHomeworkFile(quint64, quint64, const QString &, const QString &,
    const QString &, const QString &, bool, QWidget *, bool, QSharedPointer<FilePreviewParamPod>)
{
    notBuilt("openHomeworkFile");
}

void CoursewarePreviewMgr::viewFileList(QString, int, bool, quint64, QWidget *)
{
    notBuilt("viewFileList");
}

void CoursewarePreviewMgr::imgsView(QString, bool, QWidget *)
{
    notBuilt("imgsView");
}

void CoursewarePreviewMgr::openEdbEditor(bool, quint64, quint64, int, quint64, int)
{
    notBuilt("openEdbEditor");
}

void CoursewarePreviewMgr::shareEdoc(QString, bool, quint64)
{
    notBuilt("shareEdoc");
}

void CoursewarePreviewMgr::openHistoryFile(QString, int, QWidget *)
{
    notBuilt("openHistoryFile");
}

void CoursewarePreviewMgr::openLocalPdfFile(QString, QWidget *)
{
    notBuilt("openLocalPdfFile");
}

void CoursewarePreviewMgr::openExamImageEditor(QString, bool, QWidget *)
{
    notBuilt("openExamImageEditor");
}
