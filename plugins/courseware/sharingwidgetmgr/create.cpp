/*
 * Turns a request for a file into a window of the class. For a PDF the path is: check the member's
 * rights and whether the file is open already, construct the window, let it cover the page it came
 * from, connect its signals, then hand it to openNewWindow. That registers the window's basic data
 * and has fillNewWindow size, place, fill and announce it. What is special to a kind of file
 * reaches these two shared steps as the open callback.
 */
#include "sharingwidgetmgr.h"

#include "common/notbuilt.h"
#include "pdf/qtpdfshowwidget.h"

#include <KvoBase/opaquecommonpod.h>

// From here on the window is one of the open ones: placed, filled and shown by open, and sent to all members.
void SharingWidgetMgr::openNewWindow(
    SharingWidget *window, const QSize &size, const std::function<void(const QRect &area)> &open)
{
    // Must come before the filling, which ends with telling the class about the window.
    setNewWidgetBasicInfo(window);
    fillNewWindow(window, size, open);
}

// Leaves setNewWidgetBasicInfo to its caller. The callback runs exactly once and before this
// method returns, so it may capture the caller's locals by reference.
void SharingWidgetMgr::fillNewWindow(
    SharingWidget *window, const QSize &size, const std::function<void(const QRect &area)> &open)
{
    window->setOriginalSize(size);
    // The area joins the start position to the wanted size: position (40, 30) and size 800 x 600
    // give QRect(40, 30, 800, 600).
    open(QRect(getWidgetInitPos(), size));
    window->setAuthority(m_authority);
    window->setWidgetMinimumSize();
    window->showDragTips();
    // Goes out last, after the size has been set and the content asked for, so that what is sent
    // can rest on both.
    window->sendSharingInfo(MOLE::Palette, false, false, false);
}

// A file that was opened from a page of the learning management system covers that page meanwhile.
void SharingWidgetMgr::maskLmsWindowFor(SharingWidget *window, const QSharedPointer<OpaqueCommonPod> &context)
{
    // No context, or a first value that isn't true, means that the file did not come from such a
    // page.
    if (!context || !context->first().toBool())
        return;
    // The activity page takes precedence; the homework page is looked for when there is none. So
    // at most one page is covered, even if both are open.
    SharingWidget *page = getSharingWidget(QStringLiteral("StudyActivity"));
    if (!page)
        page = getSharingWidget(QStringLiteral("Homework"));
    // The page gets a guarded pointer, which turns null when the window is destroyed. A raw one
    // would dangle if the page looked at it after that.
    if (page)
        page->enableMasKShow(true,
            QSharedPointer<OpaqueCommonPod>::create(QVariant::fromValue(QPointer<SharingWidget>(window))));
}

void SharingWidgetMgr::createH5PptWidget(FileKey fileKey, QString, QString, QSize, int, int)
{
    notBuilt("createH5PptWidget", fileKey);
}

void SharingWidgetMgr::createH5PptWidget(
    FileKey fileKey, QString, QString, QString, QSize, int, int, QString, int)
{
    notBuilt("createH5PptWidget", fileKey);
}

void SharingWidgetMgr::createPptV10Widget(FileKey fileKey, QString, QString, QSize, int)
{
    notBuilt("createPptV10Widget", fileKey);
}

void SharingWidgetMgr::createPptV10Widget(FileKey fileKey, QString, QString, QString, QSize, int)
{
    notBuilt("createPptV10Widget", fileKey);
}

void SharingWidgetMgr::createIpptWidget(FileKey fileKey, QString, QString, QSize, int)
{
    notBuilt("createIpptWidget", fileKey);
}

void SharingWidgetMgr::createVideoWidget(
    FileKey fileKey, QString, QString, QString, QSize, QString, QString, bool, M3u8Info)
{
    notBuilt("createVideoWidget", fileKey);
}

void SharingWidgetMgr::createAudioWidget(
    FileKey fileKey, QString, QString, QString, QString, QSharedPointer<OpaqueCommonPod>)
{
    notBuilt("createAudioWidget", fileKey);
}

void SharingWidgetMgr::createPdfWidget(FileKey fileKey, QString fileId, QString filename, QString pdfFileUrl,
    QSharedPointer<OpaqueCommonPod> pod)
{
    // The order matters: without authority the second check is not even made, so the call has no
    // effect on a window that is already there. With authority, a file that is found open gets no
    // second window.
    if (!m_authority || checkExistAndMoveTop(fileId))
        return;

    auto *window = new QtPdfShowWidget(fileKey, this, pod);
    maskLmsWindowFor(window, pod);
    // Connected before openPdf runs, so that signals sent during the opening are not lost.
    bindSharingWidgetSignal(window);
    // The lambda borrows window and the arguments by reference. That holds because it is called
    // within this statement; were it kept for later, it would need copies.
    openNewWindow(window, QtPdfShowWidget::OpeningSize,
        [&](const QRect &area) { window->openPdf(fileId, filename, area, pdfFileUrl); });
}

void SharingWidgetMgr::createCodeEditorWidget(FileKey fileKey, QString, QString, QString)
{
    notBuilt("createCodeEditorWidget", fileKey);
}

void SharingWidgetMgr::createDocumentEditorWidget(FileKey fileKey, QString, QJsonObject, QString, int)
{
    notBuilt("createDocumentEditorWidget", fileKey);
}

void SharingWidgetMgr::createCoursewareWidget(FileKey fileKey, QString, QString, QString, QString, QString)
{
    notBuilt("createCoursewareWidget", fileKey);
}

void SharingWidgetMgr::createEdurlWidget(FileKey fileKey, QString, QString, QString)
{
    notBuilt("createEdurlWidget", fileKey);
}

void SharingWidgetMgr::createExcelWidget(FileKey fileKey, QString, QString, QString)
{
    notBuilt("createExcelWidget", fileKey);
}

void SharingWidgetMgr::createImageShareWidget(QString)
{
    notBuilt("createImageShareWidget");
}

void SharingWidgetMgr::createEgameWidget(FileKey fileKey, QString)
{
    notBuilt("createEgameWidget", fileKey);
}

void SharingWidgetMgr::createLinkWidget(FileKey fileKey, QString, QString, QString)
{
    notBuilt("createLinkWidget", fileKey);
}

void SharingWidgetMgr::showPptWidgetNoteInfo(H5PptWidget *, bool, QPoint)
{
    notBuilt("showPptWidgetNoteInfo");
}

void SharingWidgetMgr::hidePptWidgetNoteInfo(H5PptWidget *)
{
    notBuilt("hidePptWidgetNoteInfo");
}

void SharingWidgetMgr::trackPpt(const QString &, int)
{
    notBuilt("trackPpt");
}
