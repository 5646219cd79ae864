#pragma once

#include "unsenttext.h"

#include <QJsonObject>
#include <QObject>

class DocumentWebview;

// What the page of an online document asks and tells its view, as "nativeDocument". The slots are the page's
// to call.
class DocumentBridge final : public QObject
{
    Q_OBJECT

public:
    explicit DocumentBridge(DocumentWebview *view);

    bool hasUnsent() const { return m_hasUnsent; }
    bool isKept() const { return m_isKept; }
    bool isRefused() const { return m_isRefused; }

public slots:
    // isRoom, openWay, theme, userFileId, authority and syncScroll, as far as they are set: see
    // DocumentWebview
    QJsonObject settings() const;
    QJsonObject unsent(const QString &key); // what an earlier page of this document has left
    bool keepUnsent(const QJsonObject &text); // {}: the service has all. Answers when it lies safe
    QString newToken(); // the page's is too old
    void setRefused(bool isRefused) { m_isRefused = isRefused; } // the service won't take what is unsent
    void ready();
    void syncChanged(bool on); // by others
    void nameChanged(const QString &name, const QString &uid); // by whom
    void pagesCounted(int totalPage);
    void openLink(const QString &url);
    void download(const QString &url);
    void openVersion(const QString &fileInfo);

signals:
    void settingsChanged(const QJsonObject &settings);
    void memberAuthorized(); // see DocumentWebview::onlineDocSetAuthority()

private:
    template <typename... Parameters, typename... Values>
    void tell(void (DocumentWebview::*signal)(Parameters...), const Values &...values);

    DocumentWebview *const m_view;
    std::unique_ptr<UnsentText> m_unsent; // once the page has asked for it
    bool m_hasUnsent = false; // whether or not the disk has taken it
    bool m_isKept = true;
    bool m_isRefused = false;
};
