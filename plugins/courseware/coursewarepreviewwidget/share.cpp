// Hands the file on to chats.

#include "coursewarepreviewwidget.h"

#include "ui_coursewarepreviewwidget.h"

#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/kvoutils.h>

#include <QDebug>
#include <QFileInfo>

QString CoursewarePreviewWidget::shareSuffix() const
{
    // An online document is known by m_suffix, whatever its name ends in.
    if (m_suffix == QLatin1String("edoc"))
        return m_suffix;
    const QString suffix = QFileInfo(m_fileName).suffix();
    // A number after the last dot belongs to the title: "Chapter 1.2" gives no suffix,
    // "report.pdf" gives "pdf".
    return KvoUtils::isNumber(suffix) ? QString() : suffix;
}

void CoursewarePreviewWidget::on_btn_share_clicked()
{
    if (!takesFileAsItIs())
        return;
    // Tracked before the signal goes out, so this counts clicks and not finished shares.
    trackShare();
    qInfo() << "CloudFileOperation Courseware Share:" << m_fileKey.userFileId << m_fileKey.sourceKind
            << KvoEngine::CoreEngine::instance()->nickname();

    const QPoint pos = ui->btn_share->mapToGlobal(QPoint());
    const QString suffix = shareSuffix();
    qInfo() << "ui->btn_share" << pos << suffix;
    emit signalShareFile(pos, suffix, m_edocPath, m_edocAuthorUid, m_edocFileId, m_fileKey);
}
