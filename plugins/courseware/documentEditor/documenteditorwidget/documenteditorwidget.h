#pragma once

#include "codeEditor/editortoolwindow.h"
#include "documentEditor/onlinedocinfo.h"

class DocumentEditorControlForm;
class DocumentWebview;
class LoadingSpinnerWidget;

// An online document that the class writes together. Its page keeps the text in step; the window's status
// says which document it is. Each member opens it with another token.
class DocumentEditorWidget final : public EditorToolWindow
{
    Q_OBJECT

public:
    static constexpr QSize OpeningSize = QSize(592, 380); // of the content, in reference units
    static constexpr QSize ToolSize = QSize(600, 360);

    DocumentEditorWidget(const FileKey &key, QWidget *parent);
    ~DocumentEditorWidget() override;

    // docJson: what the cloud says of the document; permission: 1 when it may be opened.
    void createDocumentEditor(const QString &fileId, int permission, const QJsonObject &docJson,
        const QString &filePath, const QRect &area);
    // A new one. The window gets its own id from the cloud, and keeps to itself until then. fileId: for usage
    // events.
    void createDocumentEditorAsTool(const QString &fileId, const QRect &area);

    bool beginsAtLeft() const override { return true; }
    void setAuthority(bool authority) override;
    QPixmap captureContent() override;

protected:
    void keepWork() override;
    void writeTail(StatusWriter &status) override;
    bool readTail(StatusReader &status, const Received &received) override;
    QByteArray writeEdits(MOLE::MoleType) override { return {}; }
    bool maySendMovedArea() const override { return m_canSendStatus; }

private slots:
    // --- What the service has done, for a client that reports it by these names. Success: networkError 0,
    // errorNo 1.
    void slotOnlineDocOpen(qlonglong fileId, QString fileKey, QString filePath, int networkError, int errorNo,
        QString errorString);
    void slotOnlineDocCreate(qulonglong userFileId, qulonglong fileId, QString fileKey, QString filePath,
        int networkError, int errorNo, QString errorString);
    void slotOnlineDocClose(int networkError, int errorNo, QString errorString);
    void slotOnlineDocSave(int networkError, int errorNo, QString errorString);

private:
    void connectPage();
    void onHtmlReady();
    void showSync(bool isSynced);
    void onUserChangeSyncScroll(bool value);
    void onUpdateOnlineDocName(const QString &docName, const QString &uid);
    void onlineDocOpenHistoryFile(const QString &fileInfo);

    // opening.cpp
    void showOpened(const QRect &area);
    void giveUp(const QString &reason); // there is no document to wait for
    void closeIfLocked(); // an empty window that its user can't close, and nobody else has
    void parseDocInfo(const QJsonObject &json);
    void loadPage(const QJsonObject &docJson);
    void useCreatedFile(quint64 userFileId, quint64 fileId);
    void addRecentOpen(quint64 userFileId);
    void showResult(const QString &text);

    DocumentWebview *const m_webView;
    DocumentEditorControlForm *const m_controlForm;
    QPointer<LoadingSpinnerWidget> m_spinner;

    // For the others.
    QString m_filePath; // below the service
    OnlineDocInfo m_docInfo;
    QString m_syncScrollState = QStringLiteral("true");
    bool m_newDocument = false; // made in this class
    bool m_saved = false;
    bool m_hasGivenUp = false;
    int m_permission = 1;

    QString m_docName; // as shown
};
