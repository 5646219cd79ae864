#pragma once

#include "filekey.h"

#include <QWidget>

class PPTWebview;
class PptPreviewAndNoteFilterModel;
class PptPreviewAndNoteModel;
class PptPreviewList;
class QKeyEvent;

// A slide deck in a window: the player, the list of its slides, and what the user does with keys and fingers.
// Base of the forms in class, on extended screens and outside a class, which differ in their controls.
//
// A slide has three numbers: the user's, which begins at 1 and passes over hidden slides; the player's, which
// begins at 0 and counts all of them, as do the rows of the model; and its row in the list of shown slides.
class SlideFormBase : public QWidget
{
    Q_OBJECT

public:
    PPTWebview *webview() const { return m_player; }

    virtual void setFileKey(const FileKey &key);
    virtual void setPptType(int kind); // a PlayerKind, or 7: another one after the deck was converted
    int pptType() const { return m_pptType; }
    // path: below the server of this kind of deck. The token is for the page alone.
    void loadPpt(const QString &path, const QString &token);
    void setStatus(const QString &status); // of another member's player
    virtual void setEClassroomMode(bool on) { m_eClassroomMode = on; }
    bool isEClassroomMode() const { return m_eClassroomMode; }

    void setPageCount(int total, int current = 1); // current: the user's number
    int pageCount() const { return m_pageCount; }
    int currentPage() const { return m_currentPage; } // the user's number
    bool isTurnedByUser() const { return m_userOperated; }
    QString currentNote() const;

    virtual void turnToPage(int page); // by the user, who goes on here. The user's number
    void showPage(int page); // the same, but the keys stay where the user may be writing
    void turnToNext();
    void turnToPrevious();
    void turnToNextStep();
    void turnToPrevStep();

    virtual void setThumbsDirection(
        int direction); // of the window's controls: 0 left to right, 1 right to left
    virtual void hidePreviewList();
    // Whether the place belongs to the player's own strip of thumbnails.
    virtual bool isInPreviewArea(const QPoint &) const { return false; }
    virtual void updateNoteNeedToShow(bool allowed) = 0;

public slots:
    void onOpenWindowByUrlInBrowser(const QString &url);
    void onWatchedKeysReleased(QKeyEvent *event);

signals:
    void signalStatusChanged(const QString &status);
    void signalUserChangePage(); // the user has turned a page, and the board is not kept for each
    void pageIndexChanged(int page); // the user's number, while there is a board for each page
    void signalActived();
    void noteNeedToShowChanged(bool needShow, bool needMove);
    void signalSetPageCount(int total);
    void signalUpdatePptName(const QString &name);
    void trackOperator(const QString &operation);
    void signalPptError(int errorCode, const QString &errorMessage);
    void signalPptReady();

protected:
    enum Place { InClass, OutsideClass };
    // window: has what lies over the form, such as the list of slides.
    SlideFormBase(QWidget *parent, QWidget *window, int pptType, Place place = InClass);
    void setUpPlayer(PPTWebview *player); // once, by the constructor

    virtual void updatePageLabel(int current, int total) = 0;
    virtual void setControlsEnabled(bool enabled);
    virtual void clickPrevious() = 0;
    virtual void clickNext() = 0;
    virtual void clickPlay() { }

    PptPreviewAndNoteModel *model() const { return m_model; }
    PptPreviewList *previewList() const { return m_previewList; }
    bool areThumbsAtRight() const { return m_eClassroomMode && m_thumbsDirection == 0; }
    int thumbsWidth() const { return m_thumbsWidth; }
    void positionPreviewList();
    // The user turns the deck. operation: for usage events, unless keys or fingers have pressed the button.
    void turnByUser(void (PPTWebview::*turn)(), const QString &operation);

    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void connectPlayer();
    void watchInput();
    void onPptReady();
    void onPageChanged(int page);
    bool showSlide(int page); // in number, list and notes. False: the deck has no such slide
    void onSwipe(Qt::Orientation orientation, int distance);
    void turnByPen(void (PPTWebview::*turn)());
    void updatePageNumber(int page);

    int m_pptType;
    const Place m_place;
    const bool m_boardReserved;
    PPTWebview *m_player = nullptr;
    PptPreviewAndNoteModel *m_model;
    PptPreviewAndNoteFilterModel *m_filterModel;
    PptPreviewList *m_previewList;

    bool m_eClassroomMode = false;
    int m_pageCount = 0;
    int m_currentPage = 1;
    int m_playerPage = 1;
    bool m_userOperated = false; // since the last status of another member
    bool m_quietTurn = false; // keys and fingers are not reported as clicks
    int m_thumbsDirection = 0;
    int m_thumbsWidth = 270;
};
