/*
 * Shows an online document in a class window and keeps it in step with the other members. The
 * state to share lies in members such as m_docInfo and m_syncScrollState: writeTail() puts it into
 * the status, and readTail() takes it from a received one, creating the document if its path is
 * new and updating it otherwise. The page has its own path through the signals joined in
 * connectPage(), which report readiness, scrolling and new names. Changes by the user have to be
 * stored in the members before sendStatus(), or the others would get the old state.
 */
#include "documenteditorwidget.h"

#include "common/earlykeys.h"
#include "common/outsideaddress.h"
#include "common/statusbytes.h"
#include "common/textid.h"
#include "documentEditor/documenteditorcontrolform.h"
#include "documentEditor/folderdownload.h"
#include "documentEditor/keepdocument.h"

#include <ExtensionHost/extension.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoUtils/ipptmgr.h>
#include <KvoWidgets/documentwebview.h>
#include <LinkEngine/model.h>

#include <QJsonDocument>

#include <algorithm>

namespace {

constexpr int ThumbnailDelayMs = 2000;
// How a true flag is written in the status. readTail() takes any other text as false.
const QString On = QStringLiteral("true");

QString textOf(bool value)
{
    return value ? On : QStringLiteral("false");
}

QString withoutSuffix(const QString &name)
{
    // Keeps what stands before the first ".edoc": "Plan.edoc" and "Plan" both give "Plan", so a
    // name with the suffix and one without it compare as equal.
    return name.section(QStringLiteral(".edoc"), 0, 0);
}

} // namespace

DocumentEditorWidget::DocumentEditorWidget(const FileKey &key, QWidget *parent)
    : EditorToolWindow(DocumentEditor, key, parent)
    , m_webView(new DocumentWebview(this))
    , m_controlForm(new DocumentEditorControlForm(this))
{
    setContent(m_webView, m_controlForm);
    connectPage();
    EarlyKeys::keepUntil(m_webView, &DocumentWebview::signalReady);
    connect(m_controlForm, &DocumentEditorControlForm::signalSyncScrollClicked, this,
        &DocumentEditorWidget::onUserChangeSyncScroll);

    // Without a model there is nothing to listen to, and the page keeps the authority it gets
    // elsewhere.
    if (const QPointer<Model> model = Model::getInstance()) {
        // The page is the receiver, so the connection ends with the page and not with the window.
        // The model may go before that, which is why it is tested again at each signal.
        connect(model->getCommandUserSettings().get(), &CommandUserSettings::authorizeStateChanged, m_webView,
            [page = m_webView, model](quint64 uid) { // which outlives the window
                if (model && model->teaches() && model->mayOperate(uid))
                    page->onlineDocSetAuthority(QStringLiteral("1"));
            });
    }
}

DocumentEditorWidget::~DocumentEditorWidget()
{
    emit ImSignalObject::instance()->signalRefreshCloudDisk();
}

void DocumentEditorWidget::connectPage()
{
    m_webView->setObjectName(QStringLiteral("page"));
    m_webView->setIsRoom(true);
    m_webView->page()->setJavaScriptOutputEnabled(true);

    auto *download = new FolderDownload(this);
    connect(m_webView, &DocumentWebview::signalReady, this, &DocumentEditorWidget::onHtmlReady);
    connect(m_webView, &DocumentWebview::syncChangeNotify, this, &DocumentEditorWidget::showSync);
    connect(m_webView, &DocumentWebview::signalUpdateOnlineDocName, this,
        &DocumentEditorWidget::onUpdateOnlineDocName);
    connect(m_webView, &DocumentWebview::signalOpenWindowByUrlInBrowser, this,
        [](const QString &url) { openOutside(QUrl(url)); });
    connect(m_webView, &DocumentWebview::signalDownLoadOnlineDocByUrl, download,
        &FolderDownload::onDownLoadOnlineDocByUrl);
    connect(m_webView, &DocumentWebview::signalOnlineDocOpenHistoryFile, this,
        &DocumentEditorWidget::onlineDocOpenHistoryFile);
}

// Members who may operate windows may write in the class's document, also when its author lets others only
// read it elsewhere.
void DocumentEditorWidget::onHtmlReady()
{
    m_webView->onlineDocSetAuthority(QStringLiteral("1"));
    // readTail() may have set the bar before the page was ready, so the page is given the bar's
    // state now.
    m_webView->setSyncScroll(m_controlForm->isSyncScroll());
    enableControls();
    loadFileFinished(true, ThumbnailDelayMs);
}

void DocumentEditorWidget::setAuthority(bool authority)
{
    EditorToolWindow::setAuthority(authority);
    m_webView->setAuthority(authority ? QStringLiteral("1") : QStringLiteral("0"));
    closeIfLocked();
}

// The service may be away, and the others' windows close all the same.
void DocumentEditorWidget::keepWork()
{
    // keepDocument() is given the manager's window, so there has to be a manager.
    if (manager())
        keepDocument(m_webView, this, manager()->window(), filename());
}

QPixmap DocumentEditorWidget::captureContent()
{
    return m_webView->grab();
}

// --- Keeping in step

void DocumentEditorWidget::writeTail(StatusWriter &status)
{
    // readTail() takes the fields back in this very order: path, details as JSON, scroll state,
    // the two flags, permission. A change here needs the same change there.
    const QByteArray info = QJsonDocument(m_docInfo.toJson()).toJson(QJsonDocument::Compact);
    status.text(m_filePath)
        .text(QString::fromUtf8(info))
        .apart()
        .text(m_syncScrollState)
        .apart()
        .text(textOf(m_newDocument))
        .text(textOf(m_saved))
        .text(QString::number(m_permission));
}

bool DocumentEditorWidget::readTail(StatusReader &status, const Received &received)
{
    // Fields past the end of a shorter status read as empty text: a missing flag becomes false and
    // a missing permission 0. Each call moves the reader on, so the statements below can't change
    // places.
    const auto next = [&status] { return status.atEnd() ? QString() : status.text(); };
    const QString filePath = next();
    const QJsonObject info = QJsonDocument::fromJson(next().toUtf8()).object();
    const QString syncScrollState = next();
    const bool isNew = next() == On;
    const bool isSaved = next() == On;
    const int permission = next().toInt();
    // Up to here no member has been changed, so a refused status leaves the window as it was. The
    // first status has to name a path.
    if (!status.ok() || (received.isFirst && filePath.isEmpty()))
        return false;

    m_syncScrollState = syncScrollState;
    m_newDocument = isNew;
    m_saved = isSaved;
    m_permission = permission;
    // Comes before the document is created, since onHtmlReady() later reads the scroll state from
    // the bar.
    showSync(syncScrollState == On);
    // Another path than the current one means another document, or the first. With the same path
    // only the details are taken over, and only if they hold a file name.
    if (filePath != m_filePath)
        createDocumentEditor(fileId(), permission, info, filePath, area());
    else if (!info.value(QStringLiteral("fileName")).toString().isEmpty())
        parseDocInfo(info); // it may have another name by now
    return true;
}

// Shows a state that came from the page or from another member. Unlike onUserChangeSyncScroll() it
// doesn't call sendStatus(), so a received change isn't sent out again.
void DocumentEditorWidget::showSync(bool isSynced)
{
    m_controlForm->setSyncScroll(isSynced);
    setReadsFreely(!isSynced);
}

void DocumentEditorWidget::onUserChangeSyncScroll(bool value)
{
    setReadsFreely(!value);
    m_webView->setSyncScroll(value);
    // Has to be set before sendStatus(), as writeTail() sends this text and not the state of the
    // bar.
    m_syncScrollState = textOf(value);
    sendStatus();
}

// All pages tell of it. The member who has renamed the document tells latecomers.
void DocumentEditorWidget::onUpdateOnlineDocName(const QString &docName, const QString &uid)
{
    if (withoutSuffix(docName) == withoutSuffix(m_docName))
        return;
    // Both copies of the name change together: m_docName is what the next report is compared with,
    // and m_docInfo is what writeTail() sends.
    m_docName = m_docInfo.fileName = docName;
    setFilename(docName);
    m_widgetMgr->updateTabWidgetText(this);
    // Every member updates the title and the tab. Without this test each of them would also send a
    // status for the same renaming.
    if (uid.toULongLong() != KvoEngine::CoreEngine::instance()->userId())
        return;
    sendStatus();
}

void DocumentEditorWidget::onlineDocOpenHistoryFile(const QString &fileInfo)
{
    qInfo() << "fileInfo:----" << fileInfo;
    // If no object offers this interface, the request is dropped without a message.
    if (auto *windows = Extension::instance()->getObject<IPptMgr>())
        windows->openHistoryFile(fileInfo, 0, nullptr);
}
