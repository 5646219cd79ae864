#pragma once

#include "livescreen/streamshare.h"
#include "LMS/activitystatus.h"
#include "LMS/lmssubtitlebar.h"
#include "sharingwidget/sharingwidget.h"

#include <KvoHomework/examimageeditorpod.h>

class BoardInputRouter;
class ExamImageEditorWidget;
class QPushButton;
class QVBoxLayout;
class StudyActivityShareReceiver;
class StudyActivityShareSender;
class StudyActivityWidget;

// Which page of a study activity a member of the class sees.
enum class ActivityView {
    Picture, // of another member, or of another device of this one
    OwnPage,
    SharedPage, // this member's own, which the others may watch
};

using ActivityClient = std::pair<quint64, uchar>; // user id and client id

// A page of the learning management system in the class: a course with its activities, a part of one, or an
// exam. As the activity goes on, all see the page of one member, or everybody works on their own.
class StudyActivityShareWidget
    : public SharingWidget
    , public LMSSubTitleBar
{
    Q_OBJECT

public:
    // widgetType: StudyActivity or SubStudyActivity. noWhiteBoard: nobody draws on the page.
    StudyActivityShareWidget(
        QWidget *parent, bool isExam, bool isHomework, bool noWhiteBoard, int widgetType);
    ~StudyActivityShareWidget() override;

    void createStudyActivityAsTool(const QString &url, const QRect &area); // opens it for the class
    QString url() const { return m_url; } // empty: the course's own page
    // From another member whose page all see, if a teacher or an assistant asks for it.
    bool mayTakeBack() const;
    void takeBack();
    // A homework shows the page of the member who has opened it. Another one who takes it over opens it
    // again, with all that was drawn on it.
    bool goesOnAnew() const { return m_isHomework && mayTakeBack(); }
    void loadUrl(const QString &url); // here; empty: the course's own page
    void applyWindowInfo(const QJsonObject &data); // see SubWindowInfo
    void postMessageToIm(const QString &type, const QString &msgId, const QJsonObject &data);

    bool isExamWindow() const;
    bool isHomeworkWindow() const { return m_isHomework; }

    void setFilename(QString name) override;
    QString getDockItemId() const override;
    QPixmap captureContent() override;
    bool beginsAtLeft() const override { return true; }
    void enableMasKShow(bool enable, QSharedPointer<OpaqueCommonPod> pod) override;
    bool isNoticeExamImageEditor(bool isFromBuffer) override;
    bool refreshImageArray(QJsonObject report, QSharedPointer<OpaqueCommonPod> pod) override;
    bool refreshHomeworkImageArray(QJsonArray images, QSharedPointer<OpaqueCommonPod> context) override;
    void updateWhiteBoardVisible() override;
    void setAuthority(bool authority) override;

    // --- For what it shows

    // status: a WebCommon::EnLMSExamStatus. sharer: who has opened the activity or explains it now.
    static ActivityView viewIn(int status, ActivityClient sharer, ActivityClient me, bool isTeacherLike);
    ActivityView view() const;
    ActivityClient sharer() const; // whose page the others watch
    bool isPageWatched() const; // this member's; in a test it shows what nobody else may see
    PageShare shareChannel() const;
    std::function<QString()> getActivitiesStatusFunc();
    void loadStartPage(StudyActivityWidget *page); // into a new one
    void connectPage(StudyActivityWidget *page);
    void disconnectPage(StudyActivityWidget *page);
    void retirePage(StudyActivityWidget *page);
    void fitBoard(const QRect &page); // where the page is shown

public slots:
    void onClassroomSizeChanged() override;

signals:
    void signalOpenHomeworkImageInClassroom(const QJsonArray &dataArray, int currentImageIndex,
        bool isEnableEdit, bool isOldSingleEdit, const QSharedPointer<OpaqueCommonPod> &dataPod);
    void signalOpenExamImageEditor(const QSharedPointer<ExamImageEditorPod> &pod);
    void signalOpenUrlInClassroom(const QString &url, bool isLocalWeb); // isLocalWeb: nobody else sees it
    void closeAllWebShareLocal(); // those windows

protected:
    bool mustStay() override;
    bool hasPageForEach() const override;
    bool isLeader() const override;
    bool belongsToTeachers() const override { return true; }
    void tellWhyItStays() override;
    QString lossOfOthers() const override;

    // The part of the status that all kinds of this window have: address, board and scale.
    struct PageStatus
    {
        QString url;
        bool isBoardVisible;
        quint16 scale;
    };
    static PageStatus readPageStatus(StatusReader &status);
    void writePageStatus(StatusWriter &status) const;
    // Takes a status of another member, once the kind has read and taken its own part.
    void applyStatus(const PageStatus &page, const Received &received);

    void writeTail(StatusWriter &status) override;
    bool readTail(StatusReader &status, const Received &received) override;
    bool readsTailOfMoves() const override { return true; } // it may say more than that

    int zoomIn() override;
    int zoomOut() override;
    int setScaleFactor(QSharedPointer<OpaqueCommonPod> pod) override;

    void keepWork() override;

    bool m_hasBoard; // else nobody draws on the page

private:
    void initUi();
    void initShareWindow(const QRect &area);
    QString shareFileId() const;
    QString shareTitle() const;
    void setWindowOpened(bool opened);

    // Activity.
    void onActivityStatusChange(const QSharedPointer<WebCommon::ActivityPod> &pod);
    void selectExplainer(const WebCommon::ActivityPod &pod);
    void onActivityChanged(const ActivityStatus &before);
    void shareReport();
    bool hasTakeBackButton() const;
    QString howToTakeBack() const; // empty: this member may not

    // Pages.
    bool isMine() const;
    void adjustExamShareMode();
    void replacePage(bool leads);
    StudyActivityWidget *page() const; // null while another member's is shown
    StudyActivityWidget *pageOfEditors() const; // what was written on its pictures goes there
    void openUrl(const QString &url);

    // Board.
    bool mayDraw() const;
    void createStudyActivityWhiteBoard(QWidget *pageWidget);

    // Editors for the page's pictures.
    bool isHeldByEditor() const;
    QString imageEditorId() const;
    bool asksToCloseHomeworkImages();
    ExamImageEditorWidget *ownExamImages() const; // null: it has opened none
    bool asksToCloseOwnExamImages();

    // Controls.
    void reloadBtnSlot();
    int shareScale(int percent);
    void updateControls();

    // Closing.
    QString whatToEndFirst() const;
    void forceCloseHomeworkAndImageWidget();
    void onControlLMS(bool open);

    static constexpr quint8 NoClient = 255;

    const bool m_isExam;
    const bool m_isHomework;
    bool m_isOwner = false; // opened on this device

    QString m_url;
    ActivityStatus m_activity;
    int m_activityEndStatus = 0;
    quint8 m_sharePersonClientId; // of the opener, who is whoever explains; NoClient: on the window's own
    bool m_whiteBoardVisible;
    quint16 m_scaleFactor = 100;

    QPushButton *const m_takeBack; // in the title bar
    QWidget *const m_contentWidget;
    QVBoxLayout *const m_contentLayout;
    QPointer<StudyActivityShareReceiver> m_page;
    QPointer<StudyActivityShareSender> m_sender; // the same, where this member leads; else null
    QPointer<BoardInputRouter> m_router;
    QTimer m_reloadTimer; // until the page answers
    QTimer m_reportPause;
    bool m_hasNewReport = false; // since the last one that was sent
    QSharedPointer<OpaqueCommonPod> m_maskPod;
    QPointer<StudyActivityWidget> m_retired; // gave way to another member's page; its pictures may still come
};
