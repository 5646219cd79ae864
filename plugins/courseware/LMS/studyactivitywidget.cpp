#include "studyactivitywidget.h"

#include "activitystatus.h"
#include "common/clientinfo.h"
#include "common/pagespinner.h"
#include "common/windowids.h"
#include "coursewarefiledetail/filedetail.h"
#include "examimages.h"
#include "lmspagebridges.h"
#include "lmspages.h"
#include "sharingwidget/windowsurroundings.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoChatEngine/homeworkmanager.h>
#include <KvoCommon/imbasebridge.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoHomework/activitypod.h>
#include <KvoHomework/homeworkrecordbar.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/kvowebview.h>
#include <LinkEngine/model.h>

#include <QDebug>
#include <QTimer>
#include <QVBoxLayout>

#include <utility>

namespace {

constexpr int ScaleStep = 10; // percent

} // namespace

StudyActivityWidget::StudyActivityWidget(const StatusGetter &getActivitiesStatus, QWidget *parent)
    : QWidget(parent)
    , m_webView(new KvoWebView(this))
    , m_getActivitiesStatus(getActivitiesStatus)
    , m_news(m_webView->webPage())
    , m_loadingSign(spinUntil(m_webView, m_webView->webPage(), &QCefWebPage::loadFinished))
{
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_webView);
    m_webView->setTheme(QCefWebPage::ClassroomTheme);
    m_webView->setAcceptDrops(true);

    const QPointer<Model> model = Model::getInstance();
    const QString course = QString::number(model ? model->getCourseId() : 0);
    m_homeworkBridge
        = addBridge<TempLMSBridgeForHomeworkTempaleFromCloudBridge>(course, QStringLiteral("myHomework"));
    m_lmsBridge = addBridge<LMSBridge>(LmsPages::lmsCourseId(), QStringLiteral("lmsWidget"));
    m_lmsBridge->setDealRealTimeUpdate(true)->setDealMessagePush(true)->setIsListWebview(false);
    m_examBridge = addBridge<TempLMSBridgeForExamTempaleFromCloudBridge>(course, QStringLiteral("myExam"));
    m_examBridge->setIsMyExam(true);
    connect(
        m_lmsBridge, &LMSBridge::signalShowRereshButton, this, &StudyActivityWidget::signalShowRereshButton);
    addImBridge();
    followClass();
}

template <class Bridge>
Bridge *StudyActivityWidget::addBridge(const QString &courseId, const QString &name)
{
    const QPointer<Model> model = Model::getInstance();
    auto *bridge = new Bridge(QString::number(model ? model->getSchoolId() : 0), courseId, m_webView, this);
    bridge->setIsInClassroom(true);
    bridge->setGetActivitiesStatusFunc([this] { return answerActivityStatus(); });
    bridge->setGetOnlineTeacherLikePersonFunc(onlineTeacherLikePersons);
    m_webView->registerObject(bridge, name);

    using Page = StudyActivityWidget;
    connect(bridge, &LMSBridge::signalReloadPageRecevied, this, &Page::signalReloadPageRecevied);
    connect(bridge, &LMSBridge::signalOpenUrlInClassroom, this, &Page::signalOpenUrlInClassroom);
    connect(bridge, &LMSBridge::signalOpenHomeworkImageInClassroom, this,
        &Page::signalOpenHomeworkImageInClassroom);
    connect(bridge, &LMSBridge::signalActivityStatusChange, this, &Page::onActivityStatusChange);
    connect(bridge, &LMSBridge::signalOpenExamImageEditor, this, &Page::signalOpenExamImageEditor);
    connect(bridge, &LMSBridge::signalCloseWindow, this, &Page::signalCloseWidget);
    return bridge;
}

void StudyActivityWidget::addImBridge()
{
    m_imBridge = new ImBaseBridge(m_webView, this);
    m_webView->registerObject(m_imBridge, QStringLiteral("ImMainPageWidget"));
    connect(m_imBridge, &ImBaseBridge::signalUpdateWindow, this, &StudyActivityWidget::signalUpdateWindow);
    connect(m_imBridge, &ImBaseBridge::signalCloseWindow, this, &StudyActivityWidget::signalCloseWidget);
}

void StudyActivityWidget::followClass()
{
    const QCefWebPage *page = m_webView->webPage();
    connect(page, &QCefWebPage::loadStarted, this, [this] { m_knownStatus = ActivityStatus().toJson(); });
    connect(page, &QCefWebPage::loadFinished, this, [this] {
        if (m_knownStatus != m_getActivitiesStatus())
            tellActivityStatus();
    });
    connect(ImSignalObject::instance(), &ImSignalObject::refreshHomework, this,
        &StudyActivityWidget::callReloadMainWidget);
    connect(
        HomeworkManager::instance(), &HomeworkManager::homeworkPageRefreshSignal, this,
        [this](quint64 courseId) {
            const QPointer<Model> model = Model::getInstance();
            if (model && model->getCourseId() == courseId && isHomeworkListPage())
                callReloadMainWidget();
        },
        Qt::QueuedConnection);
    if (const QPointer<Model> model = Model::getInstance()) {
        connect(model, &Model::onlineStateChanged, this, [this] {
            const QString persons = onlineTeacherLikePersons();
            m_lmsBridge->callbackOnlineTeacherLikePersonChanged(persons);
            m_examBridge->callbackOnlineTeacherLikePersonChanged(persons);
        });
    }
}

void StudyActivityWidget::setActivitiesStatusFunc(const StatusGetter &getActivitiesStatus)
{
    m_getActivitiesStatus = getActivitiesStatus;
}

void StudyActivityWidget::retire(const QString &windowId)
{
    constexpr int HandsInMs = 10000;
    hide();
    setParent(window()); // its own may go before
    m_webView->webPage()->outliveWindow();
    tellActivityStatus();
    const auto hasPictures = [windowId, room = SurroundingsPointer()] {
        return ExamImages::openedBy(windowId, room,
                   {WindowIds::StudyActivityImage, WindowIds::HomeworkImage,
                       WindowIds::StudyActivityExamImage, WindowIds::OwnStudyActivityExamImage,
                       WindowIds::ExamImage, WindowIds::OwnExamImage})
            != nullptr;
    };
    auto *handsIn = new QTimer(this);
    connect(handsIn, &QTimer::timeout, this, [this, hasPictures, hadPictures = hasPictures()]() mutable {
        // It hands in those that have just come back, too.
        const bool isWaiting = std::exchange(hadPictures, hasPictures()) || hadPictures;
        if (!isWaiting && !m_lmsBridge->hasUnsent()) // else its service is away
            deleteLater();
    });
    handsIn->start(HandsInMs);
}

// --- Loading

void StudyActivityWidget::loadUrl(const QString &url)
{
    if (url.isEmpty())
        loadHomeworkListUrl(LmsPages::lmsCourseId());
    else
        loadHomeworkUrl(LmsPages::address(url));
    const QString schoolId = LmsPages::schoolId(url);
    if (!schoolId.isEmpty())
        setSchoolId(schoolId);
}

void StudyActivityWidget::loadHomeworkUrl(const QString &url)
{
    qInfo() << "---homework url print:" << withoutQueries(url);
    m_webView->setUrl(QUrl(url));
}

void StudyActivityWidget::loadHomeworkListUrl(const QString &courseId)
{
    if (HomeworkRecordBar *bar = m_lmsBridge->getRecordBar())
        bar->quitRecord();
    m_webView->setCourseId(courseId);
    const QString url = LmsPages::address({});
    qInfo() << "---homework list print:" << url;
    m_webView->setUrl(QUrl(url));
}

void StudyActivityWidget::setSchoolId(const QString &id)
{
    m_lmsBridge->setSchoolId(id);
    m_homeworkBridge->setSchoolId(id);
}

void StudyActivityWidget::callReloadMainWidget()
{
    m_webView->webPage()->runJavaScript(
        KvoUtils::catchedJs(QStringLiteral("window.kvoClientAPI.callback('reloadMainWidget')")));
}

bool StudyActivityWidget::isHomeworkListPage() const
{
    return m_webView->url().toString().contains(QLatin1String("#/homeworkList"));
}

bool StudyActivityWidget::isRecordBarShowing() const
{
    const HomeworkRecordBar *bar = m_lmsBridge->getRecordBar();
    if (!bar || !bar->isCurrentShowing())
        return false;
    HomeworkRecordBar::toastTip(m_webView, HomeworkRecording::EndRecordingFirst);
    return true;
}

// --- Activity

QString StudyActivityWidget::answerActivityStatus()
{
    if (m_loadingSign) // the page shows itself, though pictures in it may still load
        m_loadingSign->deleteLater();
    m_knownStatus = m_getActivitiesStatus();
    return m_knownStatus;
}

void StudyActivityWidget::tellActivityStatus()
{
    const QString status = m_getActivitiesStatus();
    if (m_webView->isLoadFinish()) {
        m_knownStatus = status;
    } else { // it may not listen yet, and is told again; or be in use while a picture still loads
        m_webView->webPage()->runJavaScript(QStringLiteral("'kvoClientAPI' in window"),
            [page = QPointer<StudyActivityWidget>(this), status](const QVariant &listens) {
                if (page && listens.toBool())
                    page->m_knownStatus = status;
            });
    }
    m_news.send([&] {
        m_lmsBridge->callbackActivityStatusChanged(status);
        m_examBridge->callbackActivityStatusChanged(status);
    });
}

// What a page reports before it knows how far the class is would set the class back: a test would end because
// an assistant joins.
void StudyActivityWidget::onActivityStatusChange(const QString &json)
{
    qInfo() << "XXXXXXXXX activity Status Change" << json;
    if (m_news.areUnheard() || m_knownStatus != m_getActivitiesStatus())
        return;
    const QJsonObject report = KvoBaseUtils::stringToJsonObject(json);
    if (report.isEmpty())
        return;

    const auto value = [&report](const char *key) { return report.value(QLatin1String(key)).toVariant(); };
    using namespace WebCommon;
    const auto pod = QSharedPointer<ActivityPod>::create(value("activityId").toULongLong(),
        EnLMSActivityFrom(value("activityType").toInt()), EnLMSExamStatus(value("status").toInt()),
        value("passThrough").toString(), value("selectedExplainerId").toULongLong(),
        EnActivityEndStatus(value("activityEndStatus").toInt()));
    emit signalActivityStatusChange(pod);

    if (ActivityStatus::of(*pod).toJson() == m_getActivitiesStatus())
        m_knownStatus = m_getActivitiesStatus();
    else
        tellActivityStatus(); // the class didn't follow
}

// --- Scale

// The page keeps it when it loads another document.
void StudyActivityWidget::zoom()
{
    const double factor = m_lmsBridge->zoomFactor();
    if (!qFuzzyCompare(m_webView->webPage()->zoomFactor(), factor))
        m_webView->webPage()->setZoomFactor(factor);
}

int StudyActivityWidget::zoomIn()
{
    const int percent = m_lmsBridge->stepScaleFactor(ScaleStep);
    zoom();
    return percent;
}

int StudyActivityWidget::zoomOut()
{
    const int percent = m_lmsBridge->stepScaleFactor(-ScaleStep);
    zoom();
    return percent;
}

void StudyActivityWidget::setScaleFactor(int percent)
{
    m_lmsBridge->setScaleFactor(percent);
    zoom();
}

void StudyActivityWidget::setClassroomScale(double scale)
{
    m_lmsBridge->setClassroomScale(scale);
    zoom();
}

// --- To the page

bool StudyActivityWidget::refreshImageArray(
    const QJsonArray &images, const QSharedPointer<OpaqueCommonPod> &context)
{
    if (!context)
        return false;
    const QString key = context->value(3).toString();
    if (!context->value(2).isValid())
        return m_webView->isLoadFinish() && m_lmsBridge->refreshImageArray(images, key);
    const auto asker = context->value(2).value<QPointer<LMSBridge>>();
    return asker && asker->refreshImageArray(images, key);
}

bool StudyActivityWidget::commitExamEditImgs(
    const QJsonObject &report, const QSharedPointer<OpaqueCommonPod> &pod)
{
    const auto asker = pod ? pod->first().value<QPointer<LMSBridge>>() : QPointer<LMSBridge>();
    if (asker)
        return asker->onCommitExamEditImgs(report);
    const QString key = pod && m_webView->isLoadFinish() ? pod->second().toString() : QString();
    return m_examBridge->onCommitExamEditImgs(report, key);
}

void StudyActivityWidget::clearExamEditImgCbKey()
{
    m_examBridge->clearExamEditImgCbKey();
    m_lmsBridge->clearExamEditImgCbKey();
}

void StudyActivityWidget::postMessageToIm(const QString &type, const QString &msgId, const QJsonObject &data)
{
    m_imBridge->onMessageForPostMessage(
        {{QStringLiteral("type"), type}, {QStringLiteral("msgId"), msgId}, {QStringLiteral("data"), data}});
}
