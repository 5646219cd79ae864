/*
 * Receives the calls that the page of a slide player makes and hands them to the PPTWebview. Calls
 * that change the view's state go to its methods, while plain news is emitted as the view's own
 * signal. Arguments that come as text are converted on the way. The bridge keeps no state but the
 * pointer to its view.
 */
#include "pptwebbridge.h"

#include "pptwebview/pptwebview.h"

#include <KvoCoreEngine/coreengine.h>

#include <QJsonDocument>
#include <QJsonObject>

PPTWebBridge::PPTWebBridge(PPTWebview *view)
    : KvoWebBridge(view, view)
    , m_view(view)
{ }

void PPTWebBridge::loadHtmlFinished()
{
    m_view->loadHtmlFinished();
}

void PPTWebBridge::edpSlideFinish()
{
    m_view->edpSlideFinish();
}

void PPTWebBridge::getAnimationStates(const QString &running)
{
    m_view->getAnimationStates(running == QLatin1String("true"));
}

void PPTWebBridge::getDisplayPage(const QString &page)
{
    // Text that is no number becomes page 0.
    m_view->getDisplayPage(page.toInt());
}

void PPTWebBridge::getHtmlPptStatus(const QString &statusMsg)
{
    m_view->getHtmlPptStatus(statusMsg);
}

void PPTWebBridge::updateTotalPage(int totalPage)
{
    qInfo() << "updateTotalPage" << totalPage;
    m_view->updateTotalPage(totalPage);
}

void PPTWebBridge::previewAndNoteInfoReady(const QString &infoJson)
{
    emit m_view->previewAndNoteInfoReady(infoJson);
}

void PPTWebBridge::updateBtnStatus(int status)
{
    emit m_view->signalUpdateBtnStatus(status);
}

void PPTWebBridge::updatePptName(const QString &name)
{
    emit m_view->signalUpdatePptName(name);
}

void PPTWebBridge::updateSlidesThmbsWidth(int width)
{
    emit m_view->signalupdateSlidesThmbsWidth(width);
}

void PPTWebBridge::pptError(int errorCode, const QString &errorMessage)
{
    qInfo() << "pptError" << errorCode;
    // The view listens to this signal itself: it records the error and, if the deck isn't playing,
    // may start loading it again.
    emit m_view->signalPptError(errorCode, errorMessage);
}

void PPTWebBridge::playVideo(const QString &videoJson)
{
    emit m_view->playVideo(videoJson);
}

void PPTWebBridge::linkView(const QString &url)
{
    qInfo() << "linkView";
    m_view->linkView(url);
}

void PPTWebBridge::openWindowByUrlInBrowser(const QString &url)
{
    emit m_view->signalOpenWindowByUrlInBrowser(url);
}

QString PPTWebBridge::getPptBaseInfo()
{
    // The ids go as text because a number in JavaScript is exact only up to 2^53.
    const QJsonObject info{
        {QStringLiteral("uid"), QString::number(KvoEngine::CoreEngine::instance()->userId())},
        {QStringLiteral("fileId"), QString::number(m_view->fileId())},
        {QStringLiteral("ownerUid"), QString::number(m_view->ownerUid())},
        {QStringLiteral("isClassRoom"), m_view->isClassroom()},
        {QStringLiteral("OSType"), QStringLiteral("Windows")},
    };
    const QString text = QString::fromUtf8(QJsonDocument(info).toJson(QJsonDocument::Compact));
    qInfo() << "getPptBaseInfo" << text;
    return text;
}
