#include "sharingwidgetmgr.h"

#include "common/notbuilt.h"

void SharingWidgetMgr::createH5PptExtendWidget(
    const FileKey &, const QString &, const QString &, const QSize &, int, int)
{
    notBuilt("createH5PptExtendWidget");
}

void SharingWidgetMgr::createH5PptExtendWidget(
    const FileKey &, const QString &, const QString &, QString, const QSize &, int, int, const QString &, int)
{
    notBuilt("createH5PptExtendWidget");
}

void SharingWidgetMgr::createPptV10ExtendWidget(
    const FileKey &, const QString &, const QString &, const QString &, const QSize &, int)
{
    notBuilt("createPptV10ExtendWidget");
}

void SharingWidgetMgr::createExtendedPdfWidget(
    FileKey, QString, QString, QString, QSharedPointer<OpaqueCommonPod>)
{
    notBuilt("createExtendedPdfWidget");
}

void SharingWidgetMgr::createExcelExtendWidget(
    const FileKey &, const QString &, const QString &, const QString &)
{
    notBuilt("createExcelExtendWidget");
}

void SharingWidgetMgr::manageExtendedPptWidget(H5PptExtendWidget *)
{
    notBuilt("manageExtendedPptWidget");
}

void SharingWidgetMgr::manageExtendedPdfWidget(QtExtendedPdfShowWidget *)
{
    notBuilt("manageExtendedPdfWidget");
}

void SharingWidgetMgr::manageExtendedExcelWidget(ExcelShowExtendWidget *)
{
    notBuilt("manageExtendedExcelWidget");
}
