#pragma once

#include <WebRelayEngine/fileuploadmanager.h>

#include <QWidget>

#include <functional>

class QLabel;
class QProgressBar;
class QToolButton;

// A panel over its parent that shows how a file goes into the cloud, and lets the user cancel that. It hides
// itself at the end. The file is read on another thread: it has to stay until then.
class SaveToCloudDiskWidget final : public QWidget
{
    Q_OBJECT

public:
    explicit SaveToCloudDiskWidget(QWidget *parent);

    // Where the next file goes, if not to the user's own disk: to a class …
    void setFromData(bool isClassFile, quint64 courseId);
    // … or to the disk of a school.
    void setFromData(int sourceKind, quint64, quint64, bool toOrganisation, quint64 schoolId);

    void setOrigin(const FileOrigin &origin) { m_origin = origin; }

    // name: in the cloud; empty: that of the file.
    void addUploadItem(const QString &path, quint64 folderId,
        const QSharedPointer<CloudUploadPathPrefixPod> &prefix, bool, const QString &name = {});
    void addUploadAsEditItem(const QString &path, quint64 fileId, quint64 folderId); // replaces that file
    bool hasSaved() const { return m_hasSaved; } // anything yet

signals:
    // The name that it has in the cloud, where another file may have the wanted one; without its suffix.
    void saveToCloudDiskSucess(quint64 fileId, const QString &name);
    void saveToCloudDiskFailed();

private:
    // What sends it runs on the other thread, is given what shall hear the answer, and returns its task.
    using Ended
        = std::function<void(int networkError, int errorNo, quint64 fileId, const QString &savedName)>;
    void upload(const QString &fileName, const std::function<QString(const Ended &ended)> &send);

    QLabel *m_label;
    QProgressBar *m_progress;
    QToolButton *m_cancel; // once the file is on its way
    QString m_taskId;
    int m_sourceKind = 0;
    quint64 m_courseId = 0;
    FileOrigin m_origin;
    quint64 m_schoolId = 0;
    bool m_hasSaved = false;
};
