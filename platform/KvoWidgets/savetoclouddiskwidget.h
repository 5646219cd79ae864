#pragma once

#include <WebRelayEngine/clouduploadpathprefixpod.h>

#include <QSharedPointer>
#include <QWidget>

class QLabel;
class QProgressBar;

// A panel over its parent that shows how a file goes into the user's cloud disk. It hides itself at the end.
class SaveToCloudDiskWidget final : public QWidget
{
    Q_OBJECT

public:
    explicit SaveToCloudDiskWidget(QWidget *parent);

    // The file is read before the call returns.
    void addUploadItem(
        const QString &path, quint64 folderId, const QSharedPointer<CloudUploadPathPrefixPod> &prefix, bool);

signals:
    void saveToCloudDiskSucess(quint64 fileId, const QString &name); // without its suffix
    void saveToCloudDiskFailed();

private:
    QLabel *m_label;
    QProgressBar *m_progress;
};
