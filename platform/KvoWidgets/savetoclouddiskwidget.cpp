#include "savetoclouddiskwidget.h"

#include <WebRelayEngine/fileuploadmanager.h>

#include <QFileInfo>
#include <QLabel>
#include <QPointer>
#include <QProgressBar>
#include <QVBoxLayout>

SaveToCloudDiskWidget::SaveToCloudDiskWidget(QWidget *parent)
    : QWidget(parent)
    , m_label(new QLabel(this))
    , m_progress(new QProgressBar(this))
{
    setAttribute(Qt::WA_StyledBackground);
    setStyleSheet(QStringLiteral(
        "SaveToCloudDiskWidget {background: #2C323E; border: 1px solid #454D5D; border-radius: 8px;}"
        "QLabel {color: #E8EAF0; font-size: 13px;}"
        "QProgressBar {border: none; border-radius: 2px; background: #1E222B;}"
        "QProgressBar::chunk {border-radius: 2px; background: #30BA78;}"));
    setFixedSize(260, 72);
    m_progress->setTextVisible(false);
    m_progress->setFixedHeight(4);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(16, 10, 16, 14);
    layout->addWidget(m_label);
    layout->addWidget(m_progress);
    hide();
}

void SaveToCloudDiskWidget::addUploadItem(
    const QString &path, quint64 folderId, const QSharedPointer<CloudUploadPathPrefixPod> &prefix, bool)
{
    const QFileInfo file(path);
    m_label->setText(fontMetrics().elidedText(file.fileName(), Qt::ElideMiddle, 210));
    m_progress->setValue(0);
    move((parentWidget()->width() - width()) / 2, (parentWidget()->height() - height()) / 2);

    const QPointer<SaveToCloudDiskWidget> panel(this);
    const QString name = file.completeBaseName();
    QString taskId;
    FileUploadManager::instance()->requestUploadFile(
        taskId, path, file.fileName(), folderId, 0, prefix,
        [panel, name](const QString &, int networkError, int errorNo, quint64 fileId, const QString &) {
            if (!panel)
                return;
            panel->hide();
            if (networkError == 0 && errorNo == 1 && fileId != 0)
                emit panel->saveToCloudDiskSucess(fileId, name);
            else
                emit panel->saveToCloudDiskFailed();
        },
        [panel](quint64 sent, quint64 total) {
            if (panel && total > 0)
                panel->m_progress->setValue(int(sent * 100 / total));
        });
}
