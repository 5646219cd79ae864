// Spreadsheets, in class and on extended screens.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/notbuilt.h"

void SharingWidgetMgr::createExcelWidget(FileKey fileKey, QString, QString, QString)
{
    notBuilt("createExcelWidget", fileKey);
}

void SharingWidgetMgr::createExcelExtendWidget(
    const FileKey &fileKey, const QString &, const QString &, const QString &)
{
    notBuilt("createExcelExtendWidget", fileKey);
}

void SharingWidgetMgr::manageExtendedExcelWidget(ExcelShowExtendWidget *)
{
    notBuilt("manageExtendedExcelWidget");
}
