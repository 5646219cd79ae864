#pragma once

#include "common/pagenews.h"

#include <KvoHomework/examimageeditorpod.h>

#include <QJsonArray>
#include <QJsonObject>
#include <QPointer>
#include <QWidget>

#include <functional>

class ImBaseBridge;
class KvoWebView;
class LMSBridge;
namespace WebCommon {
class ActivityPod;
}

// A page of the learning management system, with the objects through which it speaks to the class:
// "lmsWidget", "myHomework", "myExam" and "ImMainPageWidget".
class StudyActivityWidget final : public QWidget
{
    Q_OBJECT

public:
    using StatusGetter = std::function<QString()>; // what the class knows, see ActivityStatus::toJson()

    StudyActivityWidget(const StatusGetter &getActivitiesStatus, QWidget *parent);

    // A page may go on in another window.
    void setActivitiesStatusFunc(const StatusGetter &getActivitiesStatus);

    KvoWebView *webView() const { return m_webView; }
    void loadUrl(const QString &url); // empty: the course's own page
    void callReloadMainWidget();
    bool isHomeworkListPage() const;
    bool isRecordBarShowing() const; // and says so over the page

    // In percent.
    int zoomIn();
    int zoomOut();
    void setScaleFactor(int percent);
    void setClassroomScale(double scale); // see LMSBridge

    // Pictures come back with the context of their request, to a page that was loaded since with its key
    // alone. False: no page has asked for them.
    bool refreshImageArray(const QJsonArray &images, const QSharedPointer<OpaqueCommonPod> &context);
    bool commitExamEditImgs(const QJsonObject &report, const QSharedPointer<OpaqueCommonPod> &pod);
    void clearExamEditImgCbKey();
    void postMessageToIm(const QString &type, const QString &msgId, const QJsonObject &data);

    // Nobody sees the page any more. It hears how far the class is, hands in what was typed there, and ends
    // once the editors have closed that it has opened from its window.
    void retire(const QString &windowId);

public slots:
    void tellActivityStatus(); // it has changed in the class

signals:
    void signalCloseWidget();
    void signalUpdateWindow(const QJsonObject &data);
    void signalActivityStatusChange(const QSharedPointer<WebCommon::ActivityPod> &pod);
    void signalOpenExamImageEditor(const QSharedPointer<ExamImageEditorPod> &pod);
    void signalShowRereshButton(bool show);
    void signalReloadPageRecevied();
    void signalOpenUrlInClassroom(const QString &url);
    void signalOpenHomeworkImageInClassroom(const QJsonArray &dataArray, int currentImageIndex,
        bool isEnableEdit, bool isOldSingleEdit, const QSharedPointer<OpaqueCommonPod> &dataPod);

private:
    template <class Bridge>
    Bridge *addBridge(const QString &courseId, const QString &name);
    void addImBridge();
    void followClass();
    void loadHomeworkUrl(const QString &url);
    void loadHomeworkListUrl(const QString &courseId);
    void setSchoolId(const QString &id);
    QString answerActivityStatus();
    void onActivityStatusChange(const QString &json);
    void zoom();

    KvoWebView *const m_webView;
    StatusGetter m_getActivitiesStatus;
    LMSBridge *m_homeworkBridge;
    LMSBridge *m_lmsBridge;
    LMSBridge *m_examBridge;
    ImBaseBridge *m_imBridge;
    PageNews m_news;
    const QPointer<QWidget> m_loadingSign;
    QString m_knownStatus; // the page's
};
