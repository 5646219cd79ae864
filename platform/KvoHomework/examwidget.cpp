/*
 * Shows an exam page in a web view and joins it to the window around it. LMSBridge is the object
 * that the page talks to: its requests leave here as signals, and edited pictures go back through
 * it. The bridge also holds the scale, so each change goes to the bridge first and the view then
 * takes the resulting factor. With outliveWindow the widget can stay on, hidden, after its window
 * until nothing is left unsent.
 */
#include "examwidget.h"

#include "lmsbridge.h"

#include <KvoWidgets/kvowebview.h>
#include <LinkEngine/model.h>

#include <QTimer>
#include <QVBoxLayout>

namespace {

constexpr int ScaleStep = 10; // percent

} // namespace

ExamWidget::ExamWidget(QWidget *parent, WebCommon::EnLMSActivityFrom kind)
    : QWidget(parent)
    , m_webView(new KvoWebView(this))
{
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_webView);
    m_webView->webPage()->followEntries(QCefWebPage::Answers);

    // Without a model the bridge is given "0" for both the school and the course.
    const QPointer<Model> model = Model::getInstance();
    m_bridge = new LMSBridge(QString::number(model ? model->getSchoolId() : 0),
        QString::number(model ? model->getCourseId() : 0), m_webView, this);
    m_bridge->setIsMyExam(kind == WebCommon::ExamActivity);
    m_webView->registerObject(m_bridge, QStringLiteral("myExam"));
    connect(m_bridge, &LMSBridge::signalOpenUrlInClassroom, this, &ExamWidget::signalOpenUrlInClassroom);
    connect(m_bridge, &LMSBridge::signalOpenExamImageEditor, this,
        [this](const QSharedPointer<ExamImageEditorPod> &pod) {
            // Only the text and the flag are passed on; the pod's context stays behind.
            emit signalOpenExamImageEditor(pod->examJson, pod->isEdit);
        });
}

void ExamWidget::setIsInClassroom(bool on)
{
    m_bridge->setIsInClassroom(on);
    if (on)
        m_webView->setTheme(QCefWebPage::ClassroomTheme);
}

void ExamWidget::loadExamUrl(const QString &url)
{
    m_webView->setUrl(QUrl(url));
}

bool ExamWidget::refreshImageArray(const QJsonObject &report, const QString &key)
{
    // Until the page has finished loading, the bridge gets an empty key instead of the caller's.
    return m_bridge->onCommitExamEditImgs(report, m_webView->isLoadFinish() ? key : QString());
}

void ExamWidget::outliveWindow(QWidget *client)
{
    constexpr int HandsInMs = 10000;
    if (isAncestorOf(client->focusWidget()))
        client->setFocus(); // else Qt hands the keys to some text, also in a window behind others
    hide();
    // The new parent keeps the widget from being destroyed with its old window. From here on the
    // client owns it and takes it along if it goes first.
    setParent(client);
    m_webView->webPage()->outliveWindow();
    auto *handsIn = new QTimer(this);
    // Looks every 10 seconds, for the first time after 10, and deletes the widget once nothing is
    // unsent. The timer is its child and goes with it.
    connect(handsIn, &QTimer::timeout, this, [this] {
        if (!m_bridge->hasUnsent()) // else its service is away
            deleteLater();
    });
    handsIn->start(HandsInMs);
}

// --- Scale

int ExamWidget::zoomTo(int percent)
{
    // The factor comes from the bridge, not from percent, which is only handed back to the caller.
    // The bridge must therefore have its new scale before this is called.
    m_webView->webPage()->setZoomFactor(m_bridge->zoomFactor());
    return percent;
}

void ExamWidget::setClassroomScale(double scale)
{
    // The order matters: the factor read next must already reflect the new classroom scale.
    m_bridge->setClassroomScale(scale);
    m_webView->webPage()->setZoomFactor(m_bridge->zoomFactor());
}

int ExamWidget::zoomInWebPage()
{
    // The argument is evaluated first, so the bridge has made its step before zoomTo reads the
    // factor.
    return zoomTo(m_bridge->stepScaleFactor(ScaleStep));
}

int ExamWidget::zoomOutWebPage()
{
    return zoomTo(m_bridge->stepScaleFactor(-ScaleStep));
}

int ExamWidget::setWebpageScaleFactor(const QSharedPointer<OpaqueCommonPod> &pod)
{
    // The pod's first value is the wanted percentage. What the bridge returns for it goes back to
    // the caller.
    return zoomTo(m_bridge->setScaleFactor(pod->first().toInt()));
}
