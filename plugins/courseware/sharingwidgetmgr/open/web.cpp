// The shared web page, and what opens in it.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/classroles.h"
#include "common/gamefile.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "common/webserver.h"
#include "common/windowids.h"
#include "sharingwidgetmgr/fileopeners.h"
#include "WebShare/sharedaddress.h"
#include "WebShare/websharewidget/websharewidget.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvosettings.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/filedownloader.h>
#include <KvoUtils/kvoutils.h>

#include <QJsonDocument>

namespace {

// A page that is to have a new window.
struct WebPage
{
    QString url;
    WebShowType type = Web;
    bool isHideAddressBar = false;
    bool isLabPage = false;
    QString origin; // for usage events
    FileKey key;
    QSize size = WebShareWidget::OpeningSize;
    QString cbKey;
    QString image; // of a game
    BaseVersions base; // of its file
};

QString windowIdOf(WebShowType type)
{
    return type == LocalOnly ? WindowIds::LocalBrowser : WindowIds::Browser;
}

WebShareWidget *pageWindow(const SharingWidgetMgr *manager, const QString &fileId)
{
    return qobject_cast<WebShareWidget *>(manager->getSharingWidget(fileId));
}

bool areWebPagesOff()
{
    return KvoSettings::instance()->isEnabledTeenModeConfig(TeenModeConfig::NoWebLinks);
}

FileDownloader::OnError tellWhyNot(QWidget *parent)
{
    return [parent](int, const QString &text) {
        ThemeMessageBox<0>::warning(
            parent, KvoUtils::getMessageBoxTitle(QMessageBox::Warning), text, QMessageBox::Ok);
    };
}

QSize sizeFromText(const QString &text, const QSize &fallback)
{
    const QSize size(text.section(QLatin1Char('*'), 0, 0).toInt(), text.section(QLatin1Char('*'), 1).toInt());
    constexpr int Largest = 1280;
    return size.isEmpty() ? fallback : size.boundedTo(QSize(Largest, Largest));
}

void openWebPage(WindowOpener &opener, const WebPage &page)
{
    // In a class with a master classroom, the others may have a page of their own.
    if (page.type != LocalOnly && ClassRoles::teachesInMasterRoom())
        opener.manager()->sendCloseWebShareMole();

    const QPointer<WebShareWidget> window = new WebShareWidget(page.key, page.type, opener.manager());
    window->setCbkey(page.cbKey);
    const bool isOpen = opener.openNewWindow(window, {page.size, NewWindow::Tool}, [&](const QRect &area) {
        window->setUrlFrom(page.origin);
        window->init(windowIdOf(page.type), area, page.url, page.isHideAddressBar, page.isLabPage);
    });
    if (!isOpen)
        return;
    if (!page.key.fileName.isEmpty())
        window->setFilename(page.key.fileName);
    window->setFileImage(page.image);
    window->setFileBase(page.base);
}

// This member's own browser, if it can show that address, too. Who has typed something there gets that back
// for the same address; for another one he is asked first, and gets a new browser.
WebShareWidget *browserFor(const QString &url, const SharingWidgetMgr *manager, const QString &fileId)
{
    WebShareWidget *window = pageWindow(manager, fileId);
    const bool isOwn = window && window->isMyOpen() && window->isMyClient() && !window->isHideAddressBar();
    return isOwn && (url.isEmpty() || !window->holdsEntries() || window->isAt(url)) ? window : nullptr;
}

// False: only another window can show the page.
bool showInOpenWindow(const WindowOpener &opener, const QString &fileId, const QString &url)
{
    WebShareWidget *window = browserFor(url, opener.manager(), fileId);
    if (!window)
        return false;
    if (!url.isEmpty() && !window->holdsEntries())
        window->setUrl(url);
    opener.checkExistAndMoveTop(fileId);
    opener.setShowPosition(window);
    return true;
}

// In place of the page that is open, and of the browser in which students practise.
void openInstead(WindowOpener &opener, const WebPage &page)
{
    const auto open = [=, &opener] {
        opener.openInPlaceOf(
            windowIdOf(page.type), [=, &opener] { openWebPage(opener, page); }, SharingWidget::Replaced);
    };
    if (page.type == LocalOnly)
        open();
    else
        opener.openInPlaceOf(WindowIds::PracticeBrowser, open);
}

// A member who may open nothing for the class sees the page alone, and could neither use nor close a shared
// window.
WebShowType allowedType(const WindowOpener &opener, WebShowType wanted)
{
    return opener.hasAuthority() ? wanted : LocalOnly;
}

void openEgame(WindowOpener &opener, const FileKey &key, const QString &url, const QString &image,
    const BaseVersions &base = {})
{
    WebPage page;
    page.key = key;
    page.url = url;
    page.type = allowedType(opener, Egame);
    page.isHideAddressBar = true;
    page.image = image;
    page.base = base;
    openInstead(opener, page);
}

const bool opensGames = FileOpeners::add(
    &CoursewareFileDetail::signalEgameFile, [](const ResolvedFile &file, const QString &url) {
        return file.opener.openInPlaceOf(
            WindowIds::PracticeBrowser, [=] { file.manager()->createEgameWidget(file.key, url); });
    });
const bool opensLinks = FileOpeners::add(
    &CoursewareFileDetail::signalEdlinkFile, [](const ResolvedFile &file, const QString &url) {
        const bool isOpen = file.opener.openInPlaceOf(WindowIds::PracticeBrowser,
            [=] { file.manager()->createLinkWidget(file.key, file.id, file.name, url); });
        file.restoreFromPackage();
        return isOpen && !areWebPagesOff();
    });

} // namespace

void SharingWidgetMgr::createWebShareWidgetAsTool(QString url, bool isHideAddressBar, WebShowType webType,
    bool isLabPage, QString urlFrom, QString /*title*/, QImage /*icon*/, QString /*iconUrl*/,
    bool isCloseBefore)
{
    if (!isLabPage && areWebPagesOff()) {
        showTips(trId("ID_YouthMode"), nullptr);
        return;
    }
    if (webType != LocalOnly && !m_authority)
        return;
    if (!isHideAddressBar && !isCloseBefore && showInOpenWindow(m_opener, windowIdOf(webType), url))
        return;
    WebPage page;
    page.url = url;
    page.type = webType;
    page.isHideAddressBar = isHideAddressBar;
    page.isLabPage = isLabPage;
    page.origin = urlFrom;
    openInstead(m_opener, page);
}

// --- Called by the client

void SharingWidgetMgr::openWebShare(QString url, bool flag, WebShowType type, bool closeBefore)
{
    if (type == LocalOnly ? m_opener.checkCanOpenMore() : m_opener.checkCanOpenPage())
        createWebShareWidgetAsTool(url, flag, type, flag, QStringLiteral("LMS"), {}, {}, {}, closeBefore);
}

void SharingWidgetMgr::openTitledWebShare(
    const QString &url, const QString &title, const QImage &icon, const QString &iconUrl)
{
    if (m_opener.checkCanOpenPage())
        createWebShareWidgetAsTool(url, true, Titled, false, QStringLiteral("LMS"), title, icon, iconUrl);
}

void SharingWidgetMgr::openSyncSubWindow(QString url, bool flag, WebShowType type, QString cbKey)
{
    if (!m_authority || (!flag && showInOpenWindow(m_opener, windowIdOf(type), QString())))
        return;
    WebPage page;
    page.url = url;
    page.type = type;
    page.isHideAddressBar = flag;
    page.isLabPage = flag;
    page.origin = QStringLiteral("SubPage");
    page.cbKey = cbKey;
    openInstead(m_opener, page);
}

void SharingWidgetMgr::closeSyncSubWindow(QString cbKey)
{
    for (const QLatin1String fileId : {WindowIds::Browser, WindowIds::LocalBrowser}) {
        SharingWidget *window = getSharingWidget(fileId);
        if (window && window->getCbKey() == cbKey)
            window->closeForClass(SharingWidget::Decided);
    }
}

void SharingWidgetMgr::openWebDriveFile(QString request, WebShowType type, QString cbKey)
{
    const QJsonObject file = KvoBaseUtils::stringToJsonObject(request);
    if (file.isEmpty()) {
        qInfo() << "openUrlShareInClassroom requestData is nullptr";
        return;
    }
    WebPage page;
    page.url = file.value(QLatin1String("url")).toString();
    page.key.fileName = file.value(QLatin1String("title")).toString();
    page.size = sizeFromText(file.value(QLatin1String("size")).toString(), QSize(740, 600));
    page.type = allowedType(m_opener, type);
    page.isHideAddressBar = true;
    page.cbKey = cbKey;
    openInstead(m_opener, page);
}

void SharingWidgetMgr::closeWebDriveFile(QString cbKey)
{
    closeSyncSubWindow(cbKey);
}

int SharingWidgetMgr::getWebShareType()
{
    const SharingWidget *window = getSharingWidget(WindowIds::Browser);
    return window ? window->getWebShowType() : Web;
}

// --- Links

void SharingWidgetMgr::openUrlByWebShare(QString url)
{
    onOpenUrlByWebShare(url);
}

void SharingWidgetMgr::onOpenUrlByWebShare(const QString &url, bool isLocalWeb)
{
    openWebShare(url, false, isLocalWeb ? LocalOnly : allowedType(m_opener, Web), false);
}

void SharingWidgetMgr::openLinkUrlByWebShare(QString url, QString urlFrom)
{
    url = SharedAddress::fromOutside(url);
    if (url.isEmpty()) {
        qWarning() << "A link is not opened, it leads to no web page";
        return;
    }
    if (WebShareWidget *window = browserFor(url, this, WindowIds::Browser)) {
        if (!areWebPagesOff())
            window->setUrlFrom(urlFrom);
        if (!window->holdsEntries())
            window->setUrl(url);
        m_opener.checkExistAndMoveTop(WindowIds::Browser);
        changeZIndexOfWidget(window, frontZIndex(window));
        return;
    }
    createWebShareWidgetAsTool(url, false, Web, false, urlFrom);
}

// Others have decided that, by what they do in the class.
void SharingWidgetMgr::onCloseAllWebShareLocal()
{
    WebShareWidget *window = pageWindow(this, WindowIds::LocalBrowser);
    if (window && !window->holdsEntries())
        window->closeForClass(SharingWidget::Decided);
}

// --- Files

void SharingWidgetMgr::createLinkWidget(FileKey, QString, QString, QString codeFileUrl)
{
    if (!m_authority)
        return;
    if (areWebPagesOff()) {
        showTips(trId("ID_YouthMode"), nullptr);
        return;
    }

    const auto onData = [this](const QByteArray &data) {
        const QString url = pageInFile(QString::fromUtf8(data)).toString();
        createWebShareWidgetAsTool(url, true, Edlink, false, QStringLiteral("edlink"));
    };
    FileDownloader::fetch(onWebServer(codeFileUrl), m_classScope.get(), onData, tellWhyNot(this));
}

void SharingWidgetMgr::createEgameWidget(FileKey fileKey, QString egameFileUrl)
{
    const auto onData = [this, fileKey](const QByteArray &data) {
        const GameFile game = GameFile::read(data);
        openEgame(m_opener, fileKey, game.page.toString(), game.image, baseOf(data));
    };
    FileDownloader::fetch(onWebServer(egameFileUrl), m_classScope.get(), onData, tellWhyNot(this));
}

void SharingWidgetMgr::onOpenMateriallibraryFile(QString fileName, QString fileImage, QString fileUrl)
{
    FileKey key;
    key.fileName = fileName;
    openEgame(m_opener, key, onWebServer(fileUrl), fileImage);
}
