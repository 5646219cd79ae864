#pragma once

#include "common/pagenews.h"

#include <KvoWidgets/kvowebview.h>

class ExcelWebBridge;

// The page that shows and edits a spreadsheet. What it tells of its state as a text is for the same page of
// the other members; nobody else reads it. Who only watches, since the view is disabled, has what they have.
class ExcelWebview final : public KvoWebView
{
    Q_OBJECT

public:
    explicit ExcelWebview(QWidget *parent = nullptr);

    void loadExcel(const QString &excelUrl, const QColor &background);
    // The page's address for a spreadsheet.
    static QUrl pageUrl(const QString &host, const QString &excelUrl, const QColor &background);

    void setFromClassroom(bool fromClassroom) { m_fromClassroom = fromClassroom; }
    void setUserFileId(quint64 id) { m_userFileId = id; }
    bool isReady() const { return m_ready; }

public slots:
    // What another member's page has reported. Before the page is ready the last one waits.
    void setStatus(const QString &status);
    // One that others see before the last of this page. The page takes what only they have, and reports it.
    void merge(const QString &status);
    // The user is about to lose the page: it ends what he is writing, and tells that as lastWords().
    void endWriting();

    // --- For the page

    void loadHtmlFinished();
    void changeHtmlExcelStatus(const QString &statusMsg);

signals:
    void ready();
    void statusChanged(const QString &status); // for the other members' pages
    void lastWords(const QString &status); // the same, from who may not change it any more

protected:
    void changeEvent(QEvent *event) override;

private:
    void onLoadResourceError(
        const QString &loadUrl, const QString &resourceUrl, int status, const QString &statusText);

    void apply();

    ExcelWebBridge *const m_bridge;
    PageNews m_news;
    bool m_ready = false;
    bool m_isEnding = false;
    QString m_cachedStatus; // the newest, also for a page that has to be loaded again
    quint64 m_userFileId = 0;
    bool m_fromClassroom = false;
};
