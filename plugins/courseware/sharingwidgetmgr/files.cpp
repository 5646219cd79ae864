#include "sharingwidgetmgr.h"

#include "common/notbuilt.h"

void SharingWidgetMgr::viewFileList(QString, int, QWidget *, int)
{
    notBuilt("viewFileList");
}

void SharingWidgetMgr::previewFile(quint64, quint64, const QString &, int, int, int, quint64, int, QString,
    int, int, quint64, int, int, int, int, QString, quint64, quint64, int, QWidget *)
{
    notBuilt("previewFile");
}

void SharingWidgetMgr::openHomeworkFile(quint64, quint64, const QString &, const int &, const QString &,
    const QString &, QSharedPointer<FilePreviewParamPod>)
{
    notBuilt("openHomeworkFile");
}

void SharingWidgetMgr::openHistoryFile(QString, int, QWidget *)
{
    notBuilt("openHistoryFile");
}

void SharingWidgetMgr::openFile(qulonglong, QString, qulonglong)
{
    notBuilt("openFile");
}

void SharingWidgetMgr::onOpenMateriallibraryFile(QString, QString, QString)
{
    notBuilt("onOpenMateriallibraryFile");
}

void SharingWidgetMgr::openImageInEdb(const QString &, const QString &)
{
    notBuilt("openImageInEdb");
}

void SharingWidgetMgr::onFileError(FileKey, int, int, QString)
{
    notBuilt("onFileError");
}

void SharingWidgetMgr::onFileNotSupport(FileKey, QString)
{
    notBuilt("onFileNotSupport");
}
