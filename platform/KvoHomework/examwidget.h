#pragma once

#include "activitypod.h"

#include <KvoBase/opaquecommonpod.h>

#include <QWidget>

class KvoWebView;
class LMSBridge;

// A page with questions of an exam. It speaks to the client through "myExam", see LMSBridge.
class ExamWidget : public QWidget
{
    Q_OBJECT

public:
    ExamWidget(QWidget *parent, WebCommon::EnLMSActivityFrom kind);

    KvoWebView *getWebView() const { return m_webView; }
    void setIsInClassroom(bool on); // before a page loads
    void loadExamUrl(const QString &url);
    // Pictures come back. False: it hasn't asked for any, see LMSBridge::onCommitExamEditImgs().
    bool refreshImageArray(const QJsonObject &report, const QString &key);
    // Its window ends. The page lives on in the client, out of sight, until it has handed in what came back.
    void outliveWindow(QWidget *client);

    // The page's scale in percent, after the change. The pod's first value is the new one.
    int zoomInWebPage();
    int zoomOutWebPage();
    int setWebpageScaleFactor(const QSharedPointer<OpaqueCommonPod> &pod);
    void setClassroomScale(double scale); // see LMSBridge

signals:
    void signalOpenExamImageEditor(const QString &data, bool isEdit);
    void signalOpenUrlInClassroom(const QString &url);

private:
    int zoomTo(int percent);

    KvoWebView *const m_webView;
    LMSBridge *m_bridge;
};
