/*
 * Declares the widget that is a BrowserEngine on Qt WebEngine. It holds the view, the view holds
 * the page, and m_client carries their news to the client. load() and navigate(), except for
 * stopping, lead through go(), which shares m_stepAfterEnd with the handler of the process's end.
 * An engine ends through release(), or directly by its destructor.
 */
#pragma once

#include "clientlink.h"

#include <QPointer>
#include <QWidget>

class ChromiumPage;
class BoxRequests;
class QQuickWidget;
class QWebEngineProfile;
class QWebEngineView;

// Qt WebEngine. The widget lies lowest in its parent.
class ChromiumEngine final
    : public QWidget
    , public BrowserEngine
{
    Q_OBJECT

public:
    ChromiumEngine(
        QWebEngineProfile *profile, BoxRequests &boxes, QWidget *parent, BrowserEngineClient *client);
    ~ChromiumEngine() override;

    void release() override;

    QWidget *widget() const override;
    QWidget *inputWidget() const override;
    QWidget *popupAt(const QPoint &globalPos) const override;
    QPoint placeBehindPicture(const QPoint &globalPos) const override;

    void setSettings(const Settings &settings) override;
    void setPageScript(const QString &script, const QString &marker) override;
    void setFrameScript(const QString &script) override;
    void addChannelObject(const QString &name, QObject *object) override;

    void load(const QUrl &url) override;
    void navigate(Navigation step) override;
    void runJavaScript(
        const QString &script, const std::function<void(const QVariant &result)> &handler) override;
    void find(const QString &text, bool backwards, const std::function<void(int matches)> &handler) override;

    QImage picture() const override;

    void reportDownload(const QUrl &url);

protected:
    bool event(QEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    void connectPage();
    void go(const std::function<void()> &step);
    void endWhenHanging(const std::function<void()> &step, qint64 since, int tests = 0, int unanswered = 0);
    void followInputWidget();
    void reportPicture();
    void reportHistory();
    void showMenu(const QPoint &pos);
    QVector<QQuickWidget *> popups() const;
    QRect placeInPicture(const QQuickWidget &popup) const;

    // Stands before m_page, which gets a reference to it in the constructor: members are
    // initialised in this order.
    ClientLink m_client;
    ChromiumPage *m_page;
    QWebEngineView *m_view;
    // Belongs to the view, which may replace it; the pointer turns null when the widget is
    // deleted.
    QPointer<QWidget> m_inputWidget;
    double m_zoomFactor = 1;
    // Set just before endWhenHanging() kills the process, so that its end can be told from a
    // crash.
    std::function<void()> m_stepAfterEnd; // of the page's process
    mutable bool m_takesPicture = false; // which paints the page, too
};
