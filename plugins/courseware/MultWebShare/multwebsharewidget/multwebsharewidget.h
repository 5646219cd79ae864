#pragma once

#include "MultWebShare/practiceview.h"
#include "WebShare/browserwindowbase.h"

class ComboBoxInRoom;
class MultWebShareSender;
class QPushButton;
class QStackedWidget;
class QToolButton;
class WebShareReceiverWidgetBase;
class WindowShareEventReceiver;
class WindowShareEventSender;
class webShareButton;

// A browser in which every student can practise on a separate page. The teacher picks the page that all
// watch, and can operate it through its picture. Without a practice all watch the teacher's.
class MultWebShareWidget final : public BrowserWindowBase
{
    Q_OBJECT

public:
    MultWebShareWidget(const FileKey &fileKey, WebShowType showType, QWidget *parent);
    ~MultWebShareWidget() override;

    void init(const QString &fileId, const QRect &area, const QString &address, bool isHideAddressBar,
        bool isLabPage);
    void setUrl(QString url) override; // in the member's own page
    bool isNotPracticing() const { return !PracticeView::isPractising(m_shareStatus) || isWithoutLeader(); }
    QString closingQuestion() const override;
    bool livesAtOthersToo() const override { return true; }
    void takeOver() override;
    QString whyItStays() const; // what the member can do, or await, before another page opens for the class
    void sendNewFeatureNotice();

    // For the member's own page.
    void onUrlLoadRequested() { setAddressLineExpanded(false); }
    void updateBookmarkButton() override;
    void setPracticeButtonVisible(bool visible);

    void setFilename(QString name) override { m_filename = name; }
    void setAuthority(bool authority) override;
    QPixmap captureContent() override;
    void setThumbnail(const QPixmap &thumbnail) override;

public slots:
    void onFullScreenTriggered() override;
    void onBasicBreakDown() override;
    void onBackInClass() override;
    bool canOperationWidget() override { return isMyOpen() || isWithoutLeader(); }

protected:
    bool mustStay() override;
    bool hasPageForEach() const override { return PracticeView::isPractising(m_shareStatus); }
    void tellWhyItStays() override;
    BookmarkBrowserBase *browser() const override;
    void urlChangedSlot(const QUrl &url) override;
    WebShareQRCodeWidget *newQrCode(int placement) override;

    void writeTail(StatusWriter &status) override;
    bool readTail(StatusReader &status, const Received &received) override;
    bool readsTailOfMoves() const override { return isOwn() || BrowserWindowBase::readsTailOfMoves(); }
    QByteArray writeEdits(MOLE::MoleType type) override;
    void readEdits(const QByteArray &data, quint64 sourceUid, MOLE::MoleType type) override;

private:
    void initBasicInfo(const QString &fileId, const QRect &area);
    void initPages();

    // Title bar.
    void initTitleBar();
    void setAddressLineExpanded(bool expanded);
    void initReceiverNavigationBar();
    void initPracticeControls();
    void updateOperateState();
    void updateBackToStart();

    // Practice.
    void resumePractice();
    void fillStudentBox();
    void updateStudentBox();
    void selectStudent(quint64 uid);
    void setStudentSelectorVisible(bool visible);
    // Only its opener, on the device on which it was opened, can lead and end the practice.
    bool isWithoutLeader() const;
    bool mayTakeOver() const;
    void onPersonOnlineChanged(quint64 uid);
    void onChangeRecvUid();
    void onLeftRightClicked(bool left);
    void onPracticeButtonClicked();
    bool hasStudentsPages() const;
    void setPracticeButtonState();
    bool isShownHere() const;
    void applyPractice(int stateBefore);
    PracticeView::Tip showPage(int stateBefore); // the tip is for the caller to show
    void showTipOf(PracticeView::Tip tip, bool isNew);
    void showOwnPage(bool forClass);
    void showReceiverPage();
    void shareSound(bool on);
    void onControlMultWebShare(bool open, bool &suc, QString &errorMsg);

    QStackedWidget *const m_pageStack;
    QPointer<MultWebShareSender> m_sender;
    QPointer<WebShareReceiverWidgetBase> m_receiver;
    QPointer<WindowShareEventSender> m_eventSender;
    QPointer<WindowShareEventReceiver> m_eventReceiver;
    QByteArray m_input; // on its way to the page that is operated from here

    bool m_isShareAudio = true;
    int m_shareStatus = PracticeView::None;
    QString m_practiceStart; // where it began on this member's own page
    quint64 m_recvUid; // whose page all watch
    QTimer m_choosing; // runs while the teacher steps through the students
    quint64 m_awaitedUid = 0; // a student whom the opener watches again once back in the class
    std::pair<quint64, uchar> m_watched; // user and client in the receiver
    quint64 m_standsInFor = 0; // a teacher or assistant who leads again once back in the class

    ComboBoxInRoom *m_studentBox = nullptr; // these on the opener's device only
    QToolButton *m_leftBtn = nullptr;
    QToolButton *m_rightBtn = nullptr;
    QPushButton *m_practiceBtn = nullptr;
    webShareButton *m_recvHomeBtn = nullptr; // on the others'
};
