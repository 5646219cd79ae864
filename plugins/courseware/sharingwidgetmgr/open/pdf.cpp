// Documents that are shown as PDF: PDF, Word and EPUB files.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "pdf/qtextendedpdfshowwidget.h"
#include "pdf/qtpdfshowwidget.h"
#include "sharingwidgetmgr/fileopeners.h"
#include "sharingwidgetmgr/newwindow.h"

#include <KvoBase/opaquecommonpod.h>

namespace {

const bool opensFiles = FileOpeners::add(&CoursewareFileDetail::signalPdfFile,
    [](const ResolvedFile &file, const QString &url, const QSharedPointer<OpaqueCommonPod> &context) {
        if (file.key.isExpansionScreen)
            file.manager()->createExtendedPdfWidget(file.key, file.id, file.name, url, context);
        else
            file.manager()->createPdfWidget(file.key, file.id, file.name, url, context);
        file.restoreFromPackage();
    });

} // namespace

void SharingWidgetMgr::createPdfWidget(FileKey fileKey, QString fileId, QString filename, QString pdfFileUrl,
    QSharedPointer<OpaqueCommonPod> pod)
{
    if (!m_opener.canOpenNew(fileId, pdfFileUrl))
        return;

    auto *window = new QtPdfShowWidget(fileKey, this, pod);
    m_opener.maskLmsWindowFor(window, pod);
    m_opener.bindSharingWidgetSignal(window);
    m_opener.openNewWindow(window, {QtPdfShowWidget::OpeningSize},
        [&](const QRect &area) { window->openPdf(fileId, filename, area, pdfFileUrl); });
}

void SharingWidgetMgr::createExtendedPdfWidget(FileKey fileKey, QString fileId, QString filename,
    QString pdfFileUrl, QSharedPointer<OpaqueCommonPod> pod)
{
    if (!m_opener.canOpenExtended(fileId, pdfFileUrl))
        return;

    auto *window = new QtExtendedPdfShowWidget(fileKey, nullptr, pod);
    m_opener.maskLmsWindowFor(window, pod);
    const bool isOpen = m_opener.openNewExtendedWindow(window, {QtExtendedPdfShowWidget::OpeningSize},
        [&](const QRect &area) { window->openPdf(fileId, filename, area, pdfFileUrl); });
    if (isOpen)
        manageExtendedPdfWidget(window);
}

void SharingWidgetMgr::manageExtendedPdfWidget(QtExtendedPdfShowWidget *window)
{
    window->handToClient();
}
