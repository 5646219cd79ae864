/*
 * Shows an online document in a web view above a thin strip, and passes on to the client what the
 * page reports about names and history. Loading runs in the background: a spinner covers the wait
 * until signalReady, and only then is the form marked as ready and given the focus. Links open
 * outside the program, while downloads go to a FolderDownload that the form owns. Errors that make
 * the document unusable end in a request to close the window.
 */
#include "documenteditorform.h"

#include "common/leastcontentsize.h"
#include "common/outsideaddress.h"
#include "common/pagespinner.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "coursewarefiledetail/filedetail.h"
#include "folderdownload.h"
#include "keepdocument.h"

#include <KvoCoreEngine/imsignalobject.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/documentwebview.h>

#include <QPointer>
#include <QVBoxLayout>

namespace {

constexpr int BottomHeight = 10;
constexpr QSize SmallestSize(840, 430);

} // namespace

DocumentEditorForm::DocumentEditorForm(QWidget *parent)
    : StyledWidget(parent)
    , m_webView(new DocumentWebview(this))
{
    setObjectName(QStringLiteral("DocumentEditorForm"));
    // The selectors match object names, so DocumentEditorForm and widget_bottom have to stay as
    // they are set here, or the strip loses its colour and its rounded corners.
    setStyleSheet(
        QStringLiteral("QWidget#widget_bottom {background: #FFFFFF; border-bottom-left-radius: 4px;"
                       " border-bottom-right-radius: 4px;}"
                       "QWidget#DocumentEditorForm[dark=true] QWidget#widget_bottom {background: #434555;}"));
    setMinimumSize(leastContentSize(this, SmallestSize));
    auto *bottom = new StyledWidget(this);
    bottom->setObjectName(QStringLiteral("widget_bottom"));
    bottom->setFixedHeight(BottomHeight);
    auto *layout = new QVBoxLayout(this);
    layout->setSpacing(0);
    layout->setContentsMargins(QMargins());
    // Only the page has a stretch factor: it takes all the height that the fixed strip of 10
    // pixels leaves.
    layout->addWidget(m_webView, 1);
    layout->addWidget(bottom);

    setFocusPolicy(Qt::StrongFocus);
    // Focus given to the form lands in the view inside the page. onHtmlReady() relies on this when
    // it calls setFocus() on the form.
    setFocusProxy(m_webView->page()->view());
    m_webView->setObjectName(QStringLiteral("webview"));
    m_webView->setTheme(QCefWebPage::NormalTheme);
    m_webView->setOpenWay(0);
    // The same value that DocumentEditorWidget::setAuthority() sends for a member who has
    // authority.
    m_webView->setAuthority(QStringLiteral("1"));
    m_webView->page()->setJavaScriptOutputEnabled(true);
    spinUntilReady(m_webView, &DocumentWebview::signalReady);

    auto *download = new FolderDownload(this);
    connect(m_webView, &DocumentWebview::signalReady, this, &DocumentEditorForm::onHtmlReady);
    connect(m_webView, &DocumentWebview::signalUpdateOnlineDocName, this,
        &DocumentEditorForm::signalUpdateOnlineDocName);
    connect(m_webView, &DocumentWebview::signalOpenWindowByUrlInBrowser, this,
        [](const QString &url) { openOutside(QUrl(url)); });
    connect(m_webView, &DocumentWebview::signalDownLoadOnlineDocByUrl, download,
        &FolderDownload::onDownLoadOnlineDocByUrl);
    connect(m_webView, &DocumentWebview::signalOnlineDocOpenHistoryFile, this,
        &DocumentEditorForm::signalOnlineDocOpenHistoryFile);
    connect(m_webView, &DocumentWebview::signalUpdateTotalPage, this,
        [this](int totalPage) { m_totalPageCount = totalPage; });
}

DocumentEditorForm::~DocumentEditorForm()
{
    // Sent whenever the form goes, even if nothing in the document was changed.
    emit ImSignalObject::instance()->signalRefreshCloudDisk();
}

void DocumentEditorForm::setFileLocation(const QUrl &url, const QString &token)
{
    qInfo() << "setFileLocation-------------->" << withoutQueries(url.toString());
    m_webView->load(url, token);
}

void DocumentEditorForm::setUserFileId(quint64 id)
{
    m_webView->setUserFileId(id);
}

void DocumentEditorForm::setOnlyReads()
{
    m_webView->setOnlyReads();
}

void DocumentEditorForm::keepWork(QWidget *client, const QString &name)
{
    keepDocument(m_webView, this, client, name);
}

void DocumentEditorForm::onHtmlReady()
{
    m_htmlReady = true;
    setFocus();
}

void DocumentEditorForm::showCriticalError(int, const QString &text)
{
    // The form may be deleted while the warning is open. The guard then turns null, and no signal
    // is sent from an object that has gone.
    const QPointer<DocumentEditorForm> guard(this);
    ThemeMessageBox<0>::warning(this, KvoUtils::getMessageBoxTitle(QMessageBox::Warning),
        text + QStringLiteral("\n\n") + trId("ID_documenteditor_FileWillClosed"));
    if (guard)
        emit signalCloseWidget();
}
