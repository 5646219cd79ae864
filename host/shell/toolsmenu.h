#pragma once

#include <QMenu>

class IPptMgr;

// What the client can ask the courseware manager for beside the files of the cloud disk. Asks for addresses,
// and offers those of the samples.
class ToolsMenu final : public QMenu
{
    Q_OBJECT

public:
    // Of menus and questions that only who may operate the courseware has use for.
    static const QString OfferName;

    // files: of the cloud disk.
    ToolsMenu(IPptMgr *manager, const QString &cloudAddress, const QJsonArray &files, QWidget *parent);

private:
    void addTool(const char *text, std::function<void()> open);
    // Asks for an address first; path: of the sample in the cloud.
    void addPage(const char *text, const QString &path, std::function<void(const QString &url)> open);
    void openRemoteDesktop();

    IPptMgr *const m_manager;
    QMenu *m_group = this; // new entries go there
    const QString m_cloudAddress;
};
