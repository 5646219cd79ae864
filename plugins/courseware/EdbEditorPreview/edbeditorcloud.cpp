#include "edbeditorpreview.h"

#include "common/notbuilt.h"

#include <KvoWidgets/balloontipinroom.h>
#include <KvoWidgets/savetoclouddiskwidget.h>

void EdbEditorPreview::initSaving()
{
    m_saveToCloudWidget = new SaveToCloudDiskWidget(this);
    m_saveToCloudWidget->hide();
    connect(m_saveToCloudWidget, &SaveToCloudDiskWidget::saveToCloudDiskSucess, this,
        &EdbEditorPreview::onSaveToCloudDiskSucess);
}

void EdbEditorPreview::setFolderId(quint64 folderId)
{
    m_folderId = folderId;
}

void EdbEditorPreview::onSaveToCloudBtnClicked()
{
    notBuilt("onSaveToCloudBtnClicked");
}

void EdbEditorPreview::onSaveToCloudDiskSucess(qulonglong) { }

bool EdbEditorPreview::saveToCloud(int, bool)
{
    notBuilt("saveToCloud");
    saveEnded(false);
    return true;
}

void EdbEditorPreview::uploadEditedFile(QString &, quint64, quint64, const QString &)
{
    notBuilt("uploadEditedFile");
    saveEnded(false);
}

void EdbEditorPreview::uploadEditedOrgFile(QString &, quint64, quint64, const QString &)
{
    notBuilt("uploadEditedOrgFile");
    saveEnded(false);
}

void EdbEditorPreview::onEditFileOnline(QString, int, int, QString) { }

void EdbEditorPreview::onSourceFilePathFinished(qulonglong, QString, int, int, QString) { }

void EdbEditorPreview::showBalloonTip(const QString &text)
{
    auto *tip = new BalloonTipInRoom(this);
    connect(tip, &BalloonTipInRoom::signalHide, this, &QWidget::raise);
    tip->setText(text, Qt::AutoText);
    tip->setTopmost();
    tip->show();
}
