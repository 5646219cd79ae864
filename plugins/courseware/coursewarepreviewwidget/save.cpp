// Copies of the file in the cloud disk.

#include "coursewarepreviewwidget.h"

#include "common/notbuilt.h"

void CoursewarePreviewWidget::onSaveToCloud()
{
    notBuilt("onSaveToCloud");
}
