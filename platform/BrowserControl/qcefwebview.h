#pragma once

#include "qcefwebpage.h"

#include <QWidget>

class RenderPage;

// A widget that shows web pages.
class QCefWebView : public QWidget
{
    Q_OBJECT

public:
    explicit QCefWebView(QWidget *parent = nullptr);
    ~QCefWebView() override;

    // Starts loading and emits nothing before it returns. The token goes as a bearer token to pages of this
    // scheme, host and port only.
    void load(const QUrl &url, const QString &token = QString());
    void setUrl(const QUrl &url) { load(url); }
    void reload();
    QUrl url() const; // with its fragment

    QCefWebPage *page() const { return m_page; } // never null
    QAction *pageAction(QCefWebPage::WebAction action) const { return m_page->action(action); }
    // Takes the page's input, also events that others send. The same widget from the start.
    QWidget *renderPage() const;

    void setAcceptDrops(bool accept); // by the page
    void setAcceptTouchEvents(bool accept); // else a finger works as the mouse. As Qt::WA_AcceptTouchEvents
    void SetAudioFlag(unsigned flags) { m_page->setAudioFlags(flags); } // QCefWebPage::AudioFlag
    void SetBrowserType(int) { } // there is one browser

signals:
    void urlChanged(const QUrl &url);
    void titleChanged(const QString &title);
    void onGestureHScroll(int delta, bool isBegin, QPointF startPos);
    void onGestureVScroll(int delta, bool isBegin, QPointF startPos);

private:
    RenderPage *m_renderPage;
    QCefWebPage *m_page;
};
