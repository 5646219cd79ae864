// Hands the file on to chats.

#include "coursewarepreviewwidget.h"

#include "common/notbuilt.h"

void CoursewarePreviewWidget::on_btn_share_clicked()
{
    notBuilt("on_btn_share_clicked");
}
