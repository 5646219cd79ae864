#pragma once

#include <KvoWidgets/kvowebbridge.h>

class PPTWebview;

// What the page of a slide player knows as "myHtmlPpt". Its slots are the page's to call.
class PPTWebBridge final : public KvoWebBridge
{
    Q_OBJECT

public:
    explicit PPTWebBridge(PPTWebview *view);

public slots:
    // First the document, then the deck in it.
    void loadHtmlFinished();
    void edpSlideFinish();

    void getAnimationStates(const QString &running); // "true" or anything else
    void getDisplayPage(const QString &page); // as the player counts
    void getHtmlPptStatus(const QString &statusMsg);
    void updateTotalPage(int totalPage);
    void previewAndNoteInfoReady(const QString &infoJson); // see PptPreviewAndNoteModel
    void updateBtnStatus(int status);
    void updatePptName(const QString &name);
    void updateSlidesThmbsWidth(int width); // pixels
    void pptError(int errorCode, const QString &errorMessage);

    void playVideo(
        const QString &videoJson); // {"filename", "fileUrl", "resolution": "1280x720", "thumbnail"}
    void linkView(const QString &url);
    void openWindowByUrlInBrowser(const QString &url);

    QString getPptBaseInfo(); // whose deck is shown to whom, as JSON

signals:
    void edpLoad(const QString &fileId); // for pages that ask for it

private:
    PPTWebview *const m_view;
};
