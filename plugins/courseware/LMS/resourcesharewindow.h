#pragma once

#include "common/windowids.h"
#include "livescreen/streamshare.h"
#include "LMS/lmssubtitlebar.h"
#include "sharingwidget/sharingwidget.h"

class QVBoxLayout;
class ResourceShareSender;

// A resource of the learning management system in the class: the member who has opened it works on the page,
// and the others watch.
class ResourceShareWindow
    : public SharingWidget
    , public LMSSubTitleBar
{
    Q_OBJECT

public:
    void openAsOwner(const QString &name, const QString &url, const QRect &area); // for the class
    QString url() const { return m_url; }

    bool beginsAtLeft() const override { return true; }
    bool livesAtOpener() const override { return true; }
    void enableMasKShow(bool enable, QSharedPointer<OpaqueCommonPod> pod) override;
    bool isNoticeExamImageEditor(bool isFromBuffer) override;
    bool refreshImageArray(QJsonObject report, QSharedPointer<OpaqueCommonPod> pod) override;

public slots:
    void onClassroomSizeChanged() override;

signals:
    void signalOpenExamImageEditor(const QString &data, bool isEdit);
    void signalOpenUrlInClassroom(const QString &url, bool isLocalWeb);

protected:
    bool isLeader() const override;
    bool hasPageForAll() const override { return true; }
    void tellWhyItStays() override;
    bool mustStay() override;
    void keepWork() override;
    struct Kind
    {
        WidgetType type;
        QLatin1String fileId;
        PageShare share;
        bool isOnOneDevice; // the opener's other devices watch; else each has its own page
        bool opensLinks;
    };
    ResourceShareWindow(const Kind &kind, QWidget *parent);

    void writeTail(StatusWriter &status) override;
    bool readTail(StatusReader &status, const Received &received) override;

    int zoomIn() override;
    int zoomOut() override;
    int setScaleFactor(QSharedPointer<OpaqueCommonPod> pod) override;

private:
    bool isOwner() const;
    void initResourceWindow(const QString &name, const QRect &area);
    void switchRole();
    void showOwnPage();
    void watchOwner();
    void openPictures(const QString &data, bool isEdit);

    int shareScale(int percent);
    void updateControls();
    void reloadBtnSlot();
    void disabledClickedNotice();

    const Kind m_kind;
    QString m_url;
    quint16 m_scalePercent = 100;

    QVBoxLayout *const m_contentLayout;
    ResourceShareSender *m_sender = nullptr; // null where a page is watched, and once it closes
};

// A question.
class ExamResourceShareWidget final : public ResourceShareWindow
{
    Q_OBJECT

public:
    explicit ExamResourceShareWidget(QWidget *parent)
        : ResourceShareWindow({ExamResource, WindowIds::ExamResource, {19, 5}, true, true}, parent)
    { }
};

// A whole test.
class TestPaperResourceShareWidget final : public ResourceShareWindow
{
    Q_OBJECT

public:
    explicit TestPaperResourceShareWidget(QWidget *parent)
        : ResourceShareWindow({TestPaperResource, WindowIds::TestPaper, {20, 7}, false, false}, parent)
    { }
};
