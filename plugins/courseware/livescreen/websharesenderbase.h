#pragma once

#include "livescreen/streamshare.h"

#include <QPointer>

#include <memory>

class KvoLiveScreen;
class KvoWebView;
class QWidget;
class ScreenShareCapture;

// Sends what its member sees of a page to the class (WebShareReceiverWidgetBase), while the page is shown. A
// base for widgets; they name the two widgets before initCapture().
class WebShareSenderBase
{
public:
    WebShareSenderBase() = default;
    Q_DISABLE_COPY(WebShareSenderBase)

    void initCapture();
    void endCapture(); // until the next initCapture(); another device of this member may send meanwhile
    bool isCapturing() const { return m_visibility != nullptr; } // since initCapture()

protected:
    ~WebShareSenderBase();

    virtual void initShareType() { m_share = PageShare(); }

    PageShare m_share;
    QPointer<QWidget> m_captureWidget;
    QPointer<KvoWebView> m_pageView; // null: no page, then a stream gets no pictures

private:
    class Visibility;
    void initStream();
    void initCells();
    void startCapture();
    void stopCapture();

    QPointer<ScreenShareCapture> m_cellCapture;
    QPointer<KvoLiveScreen> m_streamEncoder;
    std::unique_ptr<QObject> m_visibility;
};
