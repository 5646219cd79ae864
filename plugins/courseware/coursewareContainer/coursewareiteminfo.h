#pragma once

#include <QString>

// One row of the courseware list: an open window, or a file that waits to be opened.
struct coursewareItemInfo
{
    QString fileName;
    qint32 fileType = 0; // a SharingWidget::WidgetType
    QString fileId;
    quint64 userFileId = 0;
    quint64 openUid = 0;
    bool valid = false; // the file waits to be opened
};
