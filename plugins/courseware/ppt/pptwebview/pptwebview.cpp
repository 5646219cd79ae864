/*
 * Shows a deck in a web page and steers its player by running scripts there. What the page reports
 * comes back through PPTWebBridge and leaves as signals. A status set from outside is held until
 * the deck plays, which edpSlideFinish() declares, and it is kept afterwards for a reload. Older
 * players and those from DeckV10 on are steered in different ways, so the turning methods choose
 * by m_pptType.
 */
#include "pptwebview.h"

#include "common/outsideaddress.h"
#include "common/pagescript.h"
#include "common/playerkind.h"
#include "common/textid.h"
#include "ppt/pptwebbridge.h"

#include <ExtensionHost/extension.h>
#include <KvoBase/kvosettings.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/ipptmgr.h>
#include <KvoWidgets/balloontipinroom.h>

#include <QJsonDocument>
#include <QJsonObject>

namespace {

constexpr int LinkTipHeight = 32;

} // namespace

PPTWebview::PPTWebview(QWidget *parent)
    : KvoWebView(parent, true, true, false, false, 60)
    , m_bridge(new PPTWebBridge(this))
    , m_news(page())
{
    page()->setBackgroundColor(QColor(0x25, 0x25, 0x25));
    page()->setJavaScriptOutputEnabled(true);
    setAcceptDrops(true);
    registerObject(m_bridge, QStringLiteral("myHtmlPpt"));

    // A new document knows nothing of the old one. Without m_isPlaying going back, statuses would
    // be sent to a player that isn't there yet, and without the -1 the first page would go
    // unannounced if it had the same number. m_ready isn't touched here: it tells fetchLostDeck()
    // that there was a deck to lose.
    connect(page(), &QCefWebPage::loadStarted, this, [this] {
        m_htmlLoaded = false;
        m_isPlaying = false;
        m_currentPage = -1;
        getAnimationStates(false);
    });
    watchLoading();
}

void PPTWebview::run(const QString &script)
{
    m_bridge->runJavaScript(script);
}

// --- For whoever turns the slides

void PPTWebview::turnToPrevious()
{
    run(QStringLiteral("syncClient.apiNode('gotoPreviousSlide')"));
}

void PPTWebview::turnToNext()
{
    run(QStringLiteral("syncClient.apiNode('gotoNextSlide')"));
}

void PPTWebview::turnToPrevAnimation()
{
    run(QStringLiteral("syncClient.apiNode('gotoPreviousStep')"));
}

void PPTWebview::turnToNextAnimation()
{
    // A running animation is passed over to the next step; otherwise it is started.
    run(m_animationRunning ? QStringLiteral("syncClient.apiNode('gotoNextStep')")
                           : QStringLiteral("syncClient.apiNode('play')"));
}

void PPTWebview::turnToPrevStep()
{
    if (m_pptType < DeckV10)
        turnToPrevious();
    else
        turnToPrevAnimation();
}

void PPTWebview::turnToNextStep()
{
    // Players before DeckV10 are turned by whole slides here, later ones by single animation
    // steps.
    if (m_pptType < DeckV10)
        turnToNext();
    else
        turnToNextAnimation();
}

void PPTWebview::turnToPage(int page)
{
    qInfo() << "turnToPage" << page << "ppt version:" << m_pptType;
    if (m_pptType >= DeckV10) {
        run(QStringLiteral("syncClient.apiNode('gotoTargetSlide', %1)").arg(page));
        return;
    }
    // These players jump only as another member's player would make them. The order of the keys counts.
    const QString status = QStringLiteral(R"({"mouseEvent":{"eventType":"","targetId":"","eventData":{}},)"
                                          R"("isPlay":true,"progress":[%1,0,0]})")
                               .arg(page);
    // Applied to the own player and then announced by hand, since getHtmlPptStatus() passes over
    // what the page reports while the news is unheard. Page 4 gives the progress [4,0,0].
    setStatus(status);
    emit statusChanged(status);
}

void PPTWebview::animatePrevSlide()
{
    run(QStringLiteral("syncClient.apiNode('deepDo','gotoPreviousStep')"));
}

void PPTWebview::animateSlide()
{
    // Unlike turnToNextAnimation(), this halts a running animation instead of going to the next
    // step.
    run(m_animationRunning ? QStringLiteral("syncClient.apiNode('pause')")
                           : QStringLiteral("syncClient.apiNode('play')"));
}

void PPTWebview::setStatus(const QString &status)
{
    if (status.isEmpty())
        return;
    // Just the latest status is kept. It is stored even when it is applied at once, because
    // edpSlideFinish() needs it after a reload.
    m_pendingStatus = status;
    if (m_isPlaying)
        apply(status);
}

void PPTWebview::apply(const QString &status)
{
    // Sent through m_news so that getHtmlPptStatus() can tell the page's answer from a change made
    // in the page. Otherwise a status received from outside would be announced again as a new one.
    m_news.send(
        [&] { run(QStringLiteral("syncClient.setSyncStatus(") + scriptText(status) + QLatin1Char(')')); });
}

void PPTWebview::setEdit(bool flag)
{
    run(flag ? QStringLiteral("syncClient.apiNode('setEdit','true')")
             : QStringLiteral("syncClient.apiNode('setEdit','false')"));
}

void PPTWebview::setSlidesThmbsDirection(int direction)
{
    run(QStringLiteral("syncClient.apiNode('setSlidesThmbsDirection','%1')").arg(direction));
}

void PPTWebview::setSlidesNotesVisible(bool visible)
{
    run(visible ? QStringLiteral("slidePlayer.slidesNotes.visible(true)")
                : QStringLiteral("slidePlayer.slidesNotes.visible(false)"));
}

void PPTWebview::setSlidesThmbsVisible(bool visible)
{
    run(visible ? QStringLiteral("slidePlayer.slidesThmbs.visible(true)")
                : QStringLiteral("slidePlayer.slidesThmbs.visible(false)"));
}

// --- For the page

void PPTWebview::getDisplayPage(int page)
{
    if (page == m_currentPage)
        return;
    m_currentPage = page;
    // The first report of a page shows that the player can be turned. With an initial page of 5
    // and a report of 1, the player is sent to 5 and 5 is announced; the report of 5 that follows
    // is dropped above. The initial page is cleared before turning, so the jump happens once.
    if (m_initialPage != -1) {
        m_currentPage = std::exchange(m_initialPage, -1);
        turnToPage(m_currentPage);
    }
    emit pageChanged(m_currentPage);
}

void PPTWebview::getAnimationStates(bool running)
{
    if (running == m_animationRunning)
        return;
    m_animationRunning = running;
    emit animationStateChanged(running);
}

void PPTWebview::getHtmlPptStatus(const QString &statusMsg)
{
    if (m_isPlaying) {
        // The page is answering a status that was just applied, which listeners needn't hear of.
        if (m_news.areUnheard())
            return;
        m_pendingStatus = statusMsg;
        emit statusChanged(statusMsg);
        return;
    }
    // Dropped and not stored: it would overwrite the status that edpSlideFinish() is still to
    // apply.
    qWarning() << "send status before ready may lead to wrong status!"
               << "status msg:" << statusMsg << "status cached:" << m_pendingStatus;
}

QString PPTWebview::getPptBaseInfo() const
{
    const QJsonObject info{
        {QStringLiteral("uid"), QString::number(KvoEngine::CoreEngine::instance()->userId())},
        {QStringLiteral("fileId"), QString::number(m_fileId)},
        {QStringLiteral("ownerUid"), QString::number(m_ownerUid)},
        {QStringLiteral("isClassRoom"), m_isClassroom},
        {QStringLiteral("OSType"), QStringLiteral("Windows")},
    };
    const QString text = QString::fromUtf8(QJsonDocument(info).toJson(QJsonDocument::Compact));
    qInfo() << text;
    return text;
}

void PPTWebview::linkView(const QString &url)
{
    // Completes what a deck's author may have typed, such as a host without a scheme. It can also
    // yield a file address, which is why the classroom checks the result below.
    const QUrl address = QUrl::fromUserInput(url);
    if (!m_isClassroom) {
        openOutside(address);
        return;
    }
    // Comes before the check of the address, so in this mode the tip appears for any link in the
    // classroom.
    if (KvoSettings::instance(QString())->isEnabledTeenModeConfig(TeenModeConfig::NoWebLinks)) {
        auto *tip = new BalloonTipInRoom(parentWidget());
        tip->setFixedHeight(LinkTipHeight);
        tip->setText(trId("ID_YouthMode"), Qt::PlainText, false);
        tip->show();
        tip->raise();
        return;
    }
    if (!isWebAddress(address)) {
        qWarning() << "A link of the deck is not opened, it leads to no web page";
        return;
    }
    // Without the manager the link is dropped with a line in the log.
    if (auto *manager = Extension::instance()->getObject<IPptMgr>())
        manager->openLinkUrlByWebShare(address.toString(), QStringLiteral("ppt"));
    else
        qInfo() << "IPptMgr is nullptr";
}
