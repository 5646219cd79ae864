#pragma once

#include "common/styledwidget.h"

#include <QUrl>

class DocumentWebview;

// An online document outside a class.
class DocumentEditorForm : public StyledWidget
{
    Q_OBJECT

public:
    explicit DocumentEditorForm(QWidget *parent);
    ~DocumentEditorForm() override;

    void setFileLocation(const QUrl &url, const QString &token); // the page gets the token; no log does
    void setUserFileId(quint64 id);
    void setOnlyReads();
    void keepWork(QWidget *client, const QString &name); // its window closes
    bool isHtmlReady() const { return m_htmlReady; }
    int totalPage() const { return m_totalPageCount; } // 0 until the page has told it

public slots:
    void showCriticalError(int, const QString &text); // asks to be closed once that has been read

signals:
    void signalCloseWidget(); // it can't be shown
    void signalUpdateOnlineDocName(const QString &docName, const QString &uid); // uid: of who renamed it
    void signalOnlineDocOpenHistoryFile(const QString &fileInfo); // JSON

private:
    void onHtmlReady();

    DocumentWebview *const m_webView;
    bool m_htmlReady = false;
    int m_totalPageCount = 0;
};
