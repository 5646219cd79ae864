#pragma once

#include <KvoContactsEngine/clusterid.h>

#include <QMap>
#include <QVariant>

class QWidget;

// Hands files on to chats of the user. Where he hasn't chosen any, a list over the parent lets him. Each file
// goes to the cloud with the name of its call, and the parent says what came of it, or the screen once it has
// gone.
//
// isEdoc: it is an online document. publicType: what the chats may do with it, see KvoDocumentShareWidget.
class ShareToChatTool final
{
public:
    using Chats = QList<KvoEngine::ClusterID>;

    static ShareToChatTool *instance();

    // Of the own cloud disk, or of a class.
    void shareCloudFile(quint64 userFileId, QWidget *parent, bool isClassFile, quint64 courseId, bool isEdoc,
        const Chats &chats, bool shareFlag, int publicType);
    // Of an organisation's disk.
    void shareCloudFile(qint64 sid, quint64 organizationDiskId, const QString &fileId, const Chats &chats,
        bool isEdoc, QWidget *parent);
    // Out of a chat. The texts came with the message.
    void shareSharedCloudFile(int messageType, const QString &text1, const QString &text2, QWidget *parent,
        bool isEdoc, const Chats &chats, quint64 userFileId, int publicType);
    void shareImCloudFile(
        quint64 sourceId, QWidget *parent, bool isEdoc, const Chats &chats, bool shareFlag, int publicType);
    // Out of a notice.
    void shareClusterNoticAttachFile(quint64 sourceId, QWidget *parent, bool isEdoc, const Chats &chats,
        bool shareFlag, int publicType, const QString &fileName);
    void shareHomeworkCloudFile(quint64 userFileId, const QString &text, QWidget *parent, bool isEdoc);

private:
    using File = QMap<QString, QVariant>;

    ShareToChatTool() = default;
    static void share(const char *operation, const File &file, const Chats &chats, QWidget *parent);
    static void send(const char *operation, File file, const Chats &chats, QWidget *parent);
};
