#pragma once

#include "examimageeditorpod.h"

#include <KvoWidgets/globalwebbridge.h>
#include <KvoWidgets/unsenttext.h>

#include <QJsonArray>
#include <QJsonObject>
#include <QPointer>

#include <functional>
#include <map>
#include <memory>

class HomeworkRecordBar;
class KvoWebView;

// What pages of the learning management system can do in the client. Such a page has
//
//   window.kvoClientAPI.callback = (key, value) => …
//
// and is told there of "activityStatusChanged" and "onlineTeacherLikePersonChanged", each with a text as
// getActivitiesStatus() and getOnlineTeacherLikePerson() answer it, and of the pictures that it has asked
// for, under the key that it gave. What it asks for happens after its call has returned.
class LMSBridge : public GlobalWebBridge
{
    Q_OBJECT

public:
    LMSBridge(const QString &schoolId, const QString &courseId, KvoWebView *view, QObject *parent,
        bool = true, QWidget * = nullptr);

    // What getPageInfo() tells the page.
    void setIsInClassroom(bool on) { setInfo("isInClassroom", on); }
    LMSBridge *setDealRealTimeUpdate(bool on) { return setInfo("dealRealTimeUpdate", on); }
    LMSBridge *setDealMessagePush(bool on) { return setInfo("dealMessagePush", on); }
    LMSBridge *setIsListWebview(bool on) { return setInfo("isListWebview", on); }
    LMSBridge *setIsMyExam(bool on) { return setInfo("isMyExam", on); }
    LMSBridge *setSchoolId(const QString &id) { return setInfo("schoolId", id); }

    void setGetActivitiesStatusFunc(const std::function<QString()> &function) { m_activities = function; }
    void setGetOnlineTeacherLikePersonFunc(const std::function<QString()> &function) { m_persons = function; }

    // Tell the page.
    void callbackActivityStatusChanged(const QString &json);
    void callbackOnlineTeacherLikePersonChanged(const QString &json);
    // Pictures come back under the key of their request. False: it hasn't asked for any. A page that has been
    // loaded since knows those of an exam only by the ExamKey in what was asked for.
    bool refreshImageArray(const QJsonArray &images, const QString &key);
    bool onCommitExamEditImgs(const QJsonObject &report, const QString &key = {});
    static constexpr QLatin1String ExamKey{"callbackKey"};
    void clearExamEditImgCbKey() { m_examKey.clear(); } // the exam is over: its pictures don't come back

    // In percent, 100 to 400. They answer the new one.
    int stepScaleFactor(int step) { return setScaleFactor(m_scale + step); }
    int setScaleFactor(int percent);
    // Pages grow with a classroom that is larger than usual, or who watches them in a small one can't read
    // them.
    void setClassroomScale(double scale) { m_classroomScale = qMax(1.0, scale); }
    double zoomFactor() const { return m_classroomScale * m_scale / 100; } // both in one

    bool hasUnsent() const; // the page's service hasn't taken all yet
    static bool areSending(); // some page is still handing that in, or has just got pictures back
    HomeworkRecordBar *getRecordBar() const { return nullptr; } // this client records nothing

public slots:
    // --- For the page. What it is told is JSON text.

    QString getPageInfo() const; // where it is and whose: settings, user, role, authority
    QString getActivitiesStatus() const;
    QString getOnlineTeacherLikePerson() const;

    void activityStatusChange(const QString &json) { emit signalActivityStatusChange(json); }
    void openUrlInClassroom(const QString &url) { emit signalOpenUrlInClassroom(url); }
    // The pictures come back under the key when the user has written on them. context names pupil and
    // homework; isPrivate: the other members don't see the editor.
    void openHomeworkImages(const QJsonArray &images, int index, bool isEnableEdit, const QString &cbKey,
        const QJsonObject &context, bool isPrivate);
    void openExamImages(const QString &examJson, bool isEnableEdit, const QString &cbKey);
    void showReloadButton(bool show) { emit signalShowRereshButton(show); }
    void reloadPageReceived() { emit signalReloadPageRecevied(); } // the page reloads itself
    void closeWindow() { emit signalCloseWindow(); }
    bool postMessage(const QString &type, const QString &id, const QString &data);
    // What the page's service hasn't taken yet, also of an earlier page. {}: it has all.
    QJsonObject unsent(const QString &name) { return unsentText(name).read(); }
    bool keepUnsent(const QString &name, const QJsonObject &text) { return unsentText(name).keep(text); }

signals:
    void signalActivityStatusChange(const QString &json);
    void signalOpenUrlInClassroom(const QString &url);
    // dataPod: context, isPrivate, the bridge itself and the key.
    void signalOpenHomeworkImageInClassroom(const QJsonArray &dataArray, int currentImageIndex,
        bool isEnableEdit, bool isOldSingleEdit, const QSharedPointer<OpaqueCommonPod> &dataPod);
    void signalOpenExamImageEditor(const QSharedPointer<ExamImageEditorPod> &pod);
    void signalShowRereshButton(bool show);
    void signalReloadPageRecevied();
    void signalCloseWindow();

protected:
    // A message for the other pages of this member; data is a JSON object. False: it is none.
    virtual bool postMessageImpl(const QString &type, const QString &id, const QString &data);

private:
    LMSBridge *setInfo(const char *name, const QJsonValue &value);
    void callPage(const QString &key, const QString &value);
    void givePictures(const QString &key, const QString &value);
    UnsentText &unsentText(const QString &name);
    // A page that is closing may still be sending it when the next one opens: they share it.
    static std::map<QString, std::weak_ptr<UnsentText>> s_unsent;

    const QPointer<KvoWebView> m_view;
    QJsonObject m_info;
    std::function<QString()> m_activities;
    std::function<QString()> m_persons;
    QString m_examKey;
    std::map<QString, std::shared_ptr<UnsentText>> m_unsent;
    int m_scale = 100;
    double m_classroomScale = 1;
};

Q_DECLARE_METATYPE(QPointer<LMSBridge>)
