// From decks and documents to those that are edited online.

#include "coursewarepreviewwidget.h"

#include "common/notbuilt.h"

void CoursewarePreviewWidget::onConvert()
{
    notBuilt("onConvert");
}
