#pragma once

#include <KvoBasicWidgets/titleddialog.h>
#include <KvoContactsEngine/clusterid.h>

class QComboBox;
class QLineEdit;

// The panel that shares an online document: its link, who may follow it, and the chats that get it.
class KvoDocumentShareWidget final : public TitledDialog
{
    Q_OBJECT

public:
    enum PublicType { Invited = 0, Readers = 1, Editors = 2 };

    // Only its author decides who may follow the link.
    KvoDocumentShareWidget(quint64 fileId, quint64 authorUid, bool isCourseFile, QWidget *parent);

    void setFromData(bool isClassFile, quint64 courseId);
    void setUrl(const QString &url);
    int getPublicType() const;

signals:
    void signalShareToZembra(QList<KvoEngine::ClusterID> selects);
    void signalClosed();

private:
    void setPublicType();

    const quint64 m_fileId;
    bool m_isClassFile;
    quint64 m_courseId = 0;
    QLineEdit *m_url;
    QComboBox *m_publicType;
    int m_grantedType = Invited; // as the cloud has confirmed
};
