// Spreadsheets.

#include "coursewarepreviewmgr/coursewarepreviewmgr.h"

#include "coursewarepreviewwidget/coursewarepreviewwidget.h"
#include "excel/excelform.h"

// Shows a spreadsheet in a preview window: the manager creates it, the window builds the form and
// starts loading, and the manager shows it centred.
void CoursewarePreviewMgr::openExcelFile(FileKey fileKey, QString fileUrl)
{
    auto *window = createPreviewWidget(fileKey);
    window->setContentWidget(window->createExcelForm(fileUrl));
    showPreviewCentered(window);
}

QWidget *CoursewarePreviewWidget::createExcelForm(QString url)
{
    m_fileTypeName = QStringLiteral("excel");
    auto *form = new ExcelForm(this);
    form->setUserFileId(m_fileKey.userFileId);
    form->setFromClassroom(false);
    // Loading comes last, after the form knows the file's id and that it is not in a classroom.
    form->loadExcel(url);
    return form;
}
