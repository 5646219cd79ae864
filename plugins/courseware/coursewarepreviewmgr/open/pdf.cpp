// PDF files, and what the cloud has made one of: Word and EPUB documents.

#include "coursewarepreviewmgr/coursewarepreviewmgr.h"

#include "common/textid.h"
#include "common/webserver.h"
#include "coursewarepreviewwidget/coursewarepreviewwidget.h"
#include "coursewarepreviewwidget/previewbuttons.h"
#include "pdf/pdfform.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoCoreEngine/coreengine.h>

// Shows PDF files in a preview window, from the web server or from this computer. A local file
// gets a key and a request of its own and then takes the same way as the others; only the form's
// last step tells the two apart, by the kind of the key. Printing depends on the rights for the
// file and on what the form reports about it.
void CoursewarePreviewMgr::openPdfFile(FileKey fileKey, QString pdfFileUrl)
{
    auto *window = createPreviewWidget(fileKey);
    window->setContentWidget(window->createPdfForm(pdfFileUrl));
    showPreviewCentered(window);
}

// A file on this computer, whose id the client has chosen.
void CoursewarePreviewMgr::openLocalPdfFile(QString json, QWidget *parent)
{
    const QJsonObject file = KvoBaseUtils::stringToJsonObject(json);
    if (file.isEmpty())
        return;

    // Through QVariant the id may be a number or a string of digits; without one it is 0.
    const quint64 id = file.value(QStringLiteral("fileId")).toVariant().toULongLong();
    const quint64 user = KvoEngine::CoreEngine::instance()->userId();
    FileKey key(FileKey::LocalFile, id, user, user);
    key.allowOperate = false;
    key.parentWidget = parent;
    key.sourceId = id;
    // A file that already has a preview is brought up instead of opened twice, so this has to come
    // before a new request is stored.
    if (m_previewRequests.raiseExistingPreview(key))
        return;
    m_previewRequests.insert(key, PreviewRequest(file.value(QStringLiteral("fileName")).toString()));
    openPdfFile(key, file.value(QStringLiteral("filePath")).toString());
}

QWidget *CoursewarePreviewWidget::createPdfForm(QString url)
{
    m_fileTypeName = QStringLiteral("pdf");
    auto *form = new PdfForm(this);
    m_pdfForm = form;
    m_form.isLoaded = [form] { return form->isLoaded(); };
    m_form.totalPage = [form] { return form->totalPage(); };
    // Asked at the time of printing, so it gives the address the form has then.
    m_form.printUrl = [form] { return form->url(); };

    const bool mayPrint = PreviewButtons(m_fileKey, m_suffix, m_canShare).print;
    // The right is worked out once, but readability is known only when the form reports it. Both
    // are needed: a readable file without the right to print keeps the button hidden.
    connect(form, &PdfForm::signalPdfStatus, this,
        [this, mayPrint](bool isReadable) { setPrintButtonVisible(mayPrint && isReadable); });
    connect(form, &PdfForm::signalNotSupportFitPage, this, [this] { showTip(trId("ID_PdfPageSizeSame")); });
    connect(this, &CoursewarePreviewWidget::signalResizeFinished, form, &PdfFormBase::clearCacheLater);
    connect(this, &CoursewarePreviewWidget::signalWidgetMaxed, form, &PdfFormBase::clearCacheLater);
    setDblClickTargetForFullScreen(form->bottomWidget());

    form->useLightTheme(true);
    form->setFileType(m_suffix);
    // Page, type and theme are set before the location, which is the last thing the form gets.
    if (m_fileKey.previewParams)
        form->setInitialPage(m_fileKey.previewParams->initialPage);
    // A local path must not pass through onWebServer, which is for addresses on the server;
    // fromLocalFile makes a file URL of it.
    form->setPdfLocation(m_fileKey.kind == FileKey::LocalFile ? QUrl::fromLocalFile(url)
                                                              : QUrl::fromUserInput(onWebServer(url)));
    return form;
}
