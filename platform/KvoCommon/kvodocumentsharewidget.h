#pragma once

#include <KvoBasicWidgets/titleddialog.h>
#include <KvoContactsEngine/clusterid.h>

class QComboBox;
class QLineEdit;

// The panel that shares an online document: what others may do with it, its link, and the chats that get it.
class KvoDocumentShareWidget final : public TitledDialog
{
    Q_OBJECT

public:
    enum PublicType { Unknown = 0, Readers = 1, Editors = 2 }; // what others may do

    // Only its author decides that.
    KvoDocumentShareWidget(quint64 fileId, quint64 authorUid, bool isCourseFile, QWidget *parent);

    void setFromData(bool isClassFile, quint64 courseId);
    void setUrl(const QString &url); // isn't shown when it leads to this computer: others get nowhere by it
    int getPublicType() const;

signals:
    void signalShareToZembra(QList<KvoEngine::ClusterID> selects);
    void signalClosed();

private:
    void askForPublicType(int wanted); // Unknown: which one holds

    const quint64 m_fileId;
    bool m_isClassFile;
    quint64 m_courseId = 0;
    QWidget *m_link;
    QLineEdit *m_url;
    QComboBox *m_publicType;
    int m_grantedType = Unknown; // as the cloud has confirmed
};
