// Printing.

#include "coursewarepreviewwidget.h"

#include "common/notbuilt.h"

void CoursewarePreviewWidget::onPrint()
{
    notBuilt("onPrint");
}

void CoursewarePreviewWidget::stopPrintTimer() { }
