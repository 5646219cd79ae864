#pragma once

#include "cloudchoicepanel.h"

#include <functional>

// The user's choice of a folder in the cloud.
class CloudFolderSelectBaseWidget : public CloudChoicePanel
{
    Q_OBJECT

public:
    // JSON with folderId, orgDiskId (0: the user's own disk) and sid, its school; all texts, since they may
    // have more digits than a number in JSON keeps. Without a choice an empty object.
    QString folderInfo() const;
    QString folderPath() const; // as the user reads it, from the disk on

protected:
    using CloudChoicePanel::CloudChoicePanel;
};

// Offers the folders of all disks to which the user may save, or of some.
class CloudFolderSelectWidget final : public CloudFolderSelectBaseWidget
{
    Q_OBJECT

public:
    enum FolderType { AnyFolder = 0 };
    enum DiskMode { OwnDisk = 1, OrganisationDisks = 2, AllDisks = 3 };

    // schoolId: whose organisation disks; 0: those of all schools.
    CloudFolderSelectWidget(int folderType, QWidget *parent, quint64, quint64 schoolId, int diskMode);

    // In a dialog over this one, which goes on. Nothing is heard of it when the user doesn't choose.
    using Handler = std::function<void(quint64 folderId, const QString &path)>;
    static void choose(QWidget *dialog, quint64 schoolId, int diskMode, const Handler &onChosen);

protected:
    void fill(const QJsonArray &disks) override;

private:
    bool isOffered(quint64 organisationDisk, quint64 school) const;

    const quint64 m_schoolId;
    const int m_diskMode;
};
