#pragma once

#include <KvoWidgets/kvowebbridge.h>

class KvoWebView;

// "cloudDisk" of the cloud disk's own pages: what the user picks there opens in the class.
class CloudDiskBridge final : public KvoWebBridge
{
    Q_OBJECT

public:
    enum FromType { FromSharedPage = 2 };

    CloudDiskBridge(KvoWebView *view, int fromType, QObject *parent);

public slots:
    void openFile(const QString &userFileId, const QString &fileName);
    void openMaterial(const QString &fileName, const QString &imageUrl, const QString &fileUrl);
};
