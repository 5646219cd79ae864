#pragma once

#include "ppt/slidestatus.h"
#include "sharingwidget/sharingwidget.h"

class PPTWebview;
class PptErrorWidget;
class QStackedWidget;
class SlideFormBase;

// A slide deck that the class follows: what the player of one member reports, the others' players show. Over
// the player lies a board, with a layer for each slide. Base of the windows in class and on extended screens,
// which differ in their forms and in who may turn the slides.
class SlideWindowBase : public SharingWidget
{
    Q_OBJECT

public:
    ~SlideWindowBase() override;

    // Opens a deck and shows the window. Without an address the cloud is asked for it. fileKeys names an
    // online document when the cloud is asked what the user may do with it.
    void createH5Ppt(const QString &fileId, const QString &fileName, const QRect &area, int count);
    void createH5Ppt(const QString &fileId, const QString &fileName, const QString &address,
        const QRect &area, int count, const QString &fileKeys);

    PPTWebview *webview() const;
    void setCreatedEppt(bool created) { m_createdEppt = created; } // the document is new
    void sendNewFeatureNotice();
    void clearNewFeatureNotice();

    bool isSlideKind() const override { return true; }
    void setAuthority(bool authority) override;
    void onPenPageUpButtonClicked() override;
    void onPenPageUpButtonDblClicked() override;
    void onPenPageDownButtonClicked() override;
    void onPenPageDownButtonDblClicked() override;
    void onWatchedKeysReleased(QKeyEvent *event) override;
    QMap<QString, QVariant> trackInfo() override;

public slots:
    void trackOperation(const QString &operation);
    void onLoadPptFootpathFinished(); // for a client that has fetched the strokes of the deck

protected:
    SlideWindowBase(FileKey key, QWidget *parent, int playerKind);

    const int m_playerKind;
    int m_lastBoardPage = 0; // whose board is shown; 0: that of the whole deck

    // Puts the form into the window and the board over its player. Once, by the constructor.
    void setUpForm(SlideFormBase *form);
    QStackedWidget *stack() const { return m_stack; }
    KvoWebView *pageWithSound() const override;

    virtual bool isFollowed() const = 0; // the others follow this deck now
    virtual void onReady(); // also when it got ready after all
    virtual void openBoard(const FileKey &key) = 0; // for a deck that opens
    virtual void showOpened(bool byAddress) = 0;
    void registerPageBoard(int page); // the user's number
    // Tells the board which file it belongs to. False: nobody may draw on it.
    bool setFileOfBoard(const FileKey &key, bool fromPackageEditable);

    void writeTail(StatusWriter &status) override;
    bool readTail(StatusReader &status, const Received &received) override;
    // The last field of a status, and what comes of it.
    virtual void writeLast(StatusWriter &status) const = 0;
    virtual void readLast(StatusReader &status) = 0;
    // A deck that is open: whether the others have begun it anew.
    virtual bool hasRestarted(const SlideStatus &, const SlideStatus &) const { return false; }

private:
    bool isOnlineDoc() const;
    void onPptStatusChanged(const QString &status);
    void setStatus();
    void updateNoteState();
    void setBackground(const QString &color);
    void onLoadFailed(int errorCode, const QString &errorMessage);
    void onPlayVideo(const QString &videoInfo);

    // Opening.
    void setBasics(const QString &fileId, const QString &fileName, const QRect &area, int count);
    void findDeck();
    void loadDeck(const QString &address, const QString &fileKeys);
    void askPermission(const QString &fileKeys);
    void loadOnlineDoc();

    // Board.
    void onWhiteboardParentResized();
    void onPageIndexChanged(int page);
    void onClearWhiteBoard();
    bool hasPageBoards() const { return m_boardReservedEnabled && m_status.boardReserved == 1; }

    const bool m_boardReservedEnabled;
    SlideFormBase *m_form = nullptr;
    QStackedWidget *m_stack;
    PptErrorWidget *m_errorWidget;
    SlideStatus m_status;
    bool m_isFollowing = false; // the page is just being told of another member
    bool m_createdEppt = false;
};
