// Spreadsheets, in class and on extended screens.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/classroles.h"
#include "excel/excelshowextendwidget.h"
#include "excel/excelshowwidget.h"
#include "sharingwidgetmgr/fileopeners.h"
#include "sharingwidgetmgr/newwindow.h"

namespace {

const bool opensFiles = FileOpeners::add(
    &CoursewareFileDetail::signalExcelFile, [](const ResolvedFile &file, const QString &url) {
        if (file.key.isExpansionScreen)
            file.manager()->createExcelExtendWidget(file.key, file.id, file.name, url);
        else
            file.manager()->createExcelWidget(file.key, file.id, file.name, url);
        file.restoreFromPackage();
    });

} // namespace

void SharingWidgetMgr::createExcelWidget(FileKey fileKey, QString fileId, QString filename, QString fileUrl)
{
    if (!m_opener.canOpenNew(fileId))
        return;

    auto *window = new ExcelShowWidget(fileKey, this);
    m_opener.openNewWindow(window, {ExcelShowWidget::OpeningSize},
        [&](const QRect &area) { window->openExcel(fileId, filename, fileUrl, area); });
}

void SharingWidgetMgr::createExcelExtendWidget(
    const FileKey &fileKey, const QString &fileId, const QString &filename, const QString &fileUrl)
{
    if (!m_opener.canOpenExtended(fileId))
        return;

    auto *window = new ExcelShowExtendWidget(fileKey, nullptr);
    const bool isOpen = m_opener.openNewExtendedWindow(
        window, {ExcelShowExtendWidget::OpeningSize}, [&](const QRect &area) {
            window->openExcel(fileId, filename, fileUrl, area);
            window->setFocus();
        });
    if (!isOpen)
        return;
    if (!ClassRoles::leadsExtendedScreen())
        window->setAuthority(false);
    manageExtendedExcelWidget(window);
}

void SharingWidgetMgr::manageExtendedExcelWidget(ExcelShowExtendWidget *window)
{
    window->handToClient();
}
