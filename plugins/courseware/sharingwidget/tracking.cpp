// What a window reports to the usage statistics.

#include "sharingwidget.h"

#include "coursewarefiledetail/fileviewtrack.h"

#include <LinkEngine/model.h>

void SharingWidget::sendFileViewOperationTrack(int operation)
{
    trackFileViewOperation(m_fileKey, m_fileKey.fileType, operation, true, m_pageCount, m_fileLength);
}

void SharingWidget::trackOperationNormalInfo(QMap<QString, QVariant> &params) const
{
    // Without a model the common values and the group are left out, and the rest is still filled
    // in.
    if (const QPointer<Model> model = Model::getInstance()) {
        model->getCommonTrackParams(params);
        params[QStringLiteral("group_id")] = int(model->getGroupId(0));
    }
    // The part before the first dash: "12-34" gives "12". An id without a dash is taken whole.
    params[QStringLiteral("user_file_id")] = fileId().section(QLatin1Char('-'), 0, 0);
    params[QStringLiteral("file_name")] = filename();
    // A window of 800 by 600 is reported as "800*600", from the shared area and not from the
    // widget's present size.
    params[QStringLiteral("window_size")] = m_widgetMgr->getFullScreen()
        ? QStringLiteral("全屏")
        : QStringLiteral("%1*%2").arg(m_area.width()).arg(m_area.height());
}
