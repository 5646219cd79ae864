#pragma once

#include "kvowebview.h"

#include <QJsonObject>

// The page of an online document. It keeps itself in step with all others that have the document open. It
// meets the client as "nativeDocument": see DocumentBridge.
class DocumentWebview final : public KvoWebView
{
    Q_OBJECT

public:
    explicit DocumentWebview(QWidget *parent = nullptr);
    ~DocumentWebview() override;

    void load(const QUrl &url, const QString &token); // token: names the user, to this server alone

    // --- Any time: a page that comes later finds what was set

    void setIsRoom(bool isRoom); // in a class
    void setOpenWay(int way); // 1: the document has just been made
    void setTheme(int theme); // QCefWebPage::Theme
    void setUserFileId(quint64 id); // for usage events
    // "1": the user may write, and move the others' pages. While the class has the document open, too, the
    // authority there also holds for this user's pages outside the class.
    void setAuthority(const QString &authority);
    void setOnlyReads(); // outside a class: whatever that lets the user do
    void setSyncScroll(bool on); // for all who have the document open

    // "1": in class who has the authority there may write, whatever the author lets others do elsewhere. Only
    // the author's own page can say so.
    void onlineDocSetAuthority(const QString &authority);

    bool hasUnsent() const; // what the service hasn't taken yet
    // Its window ends. The page lives on in the client, out of sight, until the service has all or refuses
    // it, or another page opens the document. That one takes over what is left.
    void outliveWindow(QWidget *client);

signals:
    void signalReady();
    void syncChangeNotify(bool on); // by others
    void signalUpdateOnlineDocName(const QString &docName, const QString &uid); // uid: who has renamed it
    void signalUpdateTotalPage(int totalPage);
    void signalOpenWindowByUrlInBrowser(const QString &url);
    void signalDownLoadOnlineDocByUrl(const QString &url);
    void signalOnlineDocOpenHistoryFile(const QString &fileInfo); // JSON, for openHistoryFile()
    void signalStillUnsent(bool isKept); // long after its window has ended. Kept: on this computer's disk

private:
    friend class DocumentBridge;

    void set(const QString &name, const QJsonValue &value);
    QString renewToken();
    static void followClass(const QUrl &document);

    class DocumentBridge *const m_bridge;
    QUrl m_address;
    QString m_token;
    QJsonObject m_settings;
    bool m_onlyReads = false;
};
