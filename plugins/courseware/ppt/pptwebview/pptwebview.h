#pragma once

#include "common/pagenews.h"

#include <KvoWidgets/kvowebview.h>

#include <QElapsedTimer>
#include <QTimer>

class PPTWebBridge;

// The page that plays a slide deck. Slides are shown, driven and followed only through this view.
//
// The kind of player decides how: below 10 the player knows only whole slides, from 10 on steps within them;
// below 11 the view brings the player's script into the page of the deck, from 11 on the page has its own.
class PPTWebview final : public KvoWebView
{
    Q_OBJECT

public:
    explicit PPTWebview(QWidget *parent = nullptr);

    // --- Before the deck is loaded

    void setPptType(int kind) { m_pptType = kind; } // a PlayerKind, or 7
    int pptType() const { return m_pptType; }
    void setIsClassroom(bool isClassroom) { m_isClassroom = isClassroom; }
    void setUserFileId(quint64 id) { m_userFileId = id; }
    void setFileId(quint64 id) { m_fileId = id; } // of the cloud file below it
    void setOwnerUid(quint64 uid) { m_ownerUid = uid; }
    void setFileType(const QString &fileType) { m_fileType = fileType; }
    void setInitialPage(int page) { m_initialPage = page; } // where the deck opens, as the player counts

    // The token is for the page alone. Where the page doesn't come, or never gets ready, it is loaded again,
    // five times at most. After that there is an error, unless the deck gets ready after all.
    void loadUrl(const QString &url, const QString &token, bool fromOfflinePackage);
    // Path, query and fragment under which the cloud has a page that comes from the offline package.
    void setRelativeUrl(const QString &url) { m_relativeUrl = url; }

    QString basePath() const { return m_basePath; } // the folder of the page
    bool isReady() const { return m_ready; } // the deck has been shown once
    int currentPage() const { return m_currentPage; } // as the player counts; -1: it has told of none yet

public slots:
    // --- For whoever turns the slides

    void turnToPrevious();
    void turnToNext();
    void turnToPrevAnimation();
    void turnToNextAnimation();
    void turnToPrevStep(); // the smallest step that the player knows
    void turnToNextStep();
    void turnToPage(int page); // as the player counts
    void animateSlide(); // plays or pauses
    void animatePrevSlide(); // for the client, which gets the player of an extended screen
    // What another member's player has reported. Before the deck is ready the last one waits.
    void setStatus(const QString &status);
    void setEdit(bool flag);
    void setSlidesThmbsDirection(int direction); // 0 left, 1 right
    void setSlidesNotesVisible(bool visible);
    void setSlidesThmbsVisible(bool visible);

    // --- For the page

    void loadHtmlFinished();
    void edpSlideFinish();
    void getDisplayPage(int page);
    void getAnimationStates(bool running);
    void getHtmlPptStatus(const QString &statusMsg);
    void updateTotalPage(int totalPage) { emit signalUpdateTotalPage(totalPage); }
    QString getPptBaseInfo() const;
    void linkView(const QString &url);

signals:
    void ready();
    void animationStateChanged(bool running);
    void pageChanged(int page); // as the player counts; nobody has checked it
    void statusChanged(const QString &status); // for the other members' players
    void previewAndNoteInfoReady(const QString &infoJson);
    void basePathChanged(const QString &path);
    void playVideo(const QString &videoJson);
    void signalUpdateBtnStatus(int status);
    void signalUpdatePptName(const QString &name);
    void signalOpenWindowByUrlInBrowser(const QString &url);
    void signalupdateSlidesThmbsWidth(int width);
    void signalUpdateTotalPage(int totalPage);
    void signalPptError(int errorCode, const QString &errorMessage); // 100: it never got ready

private:
    void run(const QString &script);
    void apply(const QString &status);

    void watchLoading();
    void onLoadFinished(bool ok);
    void fetchLostDeck();
    void onLoadHtmlResourceComplete(const QString &loadUrl, int status);
    void onLoadResourceError(
        const QString &loadUrl, const QString &resourceUrl, int status, const QString &statusText);
    void onRetryReload();
    void trackResourceReload(int status, const QString &statusText, const QString &loadUrl,
        const QString &resourceUrl, const QString &errorType) const;
    void sendDevRecordTrack(int value) const;

    PPTWebBridge *const m_bridge;
    int m_pptType = 0;
    bool m_isClassroom = false;
    quint64 m_userFileId = 0;
    quint64 m_fileId = 0;
    quint64 m_ownerUid = 0;
    QString m_fileType;

    bool m_ready = false;
    bool m_isPlaying = false; // ready, and not being loaded again
    bool m_animationRunning = false;
    int m_initialPage = -1;
    int m_currentPage = -1;
    PageNews m_news;
    QString m_pendingStatus; // where the deck stands or shall stand, for a page that gets ready

    // Loading.
    QTimer m_loadTimer;
    int m_retryCount = 0;
    int m_htmlStatusCode = 0;
    bool m_htmlLoaded = false; // the page has told of its document
    bool m_fromOfflinePackage = false;
    QString m_loadToken;
    QString m_relativeUrl;
    QString m_basePath;
    QElapsedTimer m_loadElapsed;
};
