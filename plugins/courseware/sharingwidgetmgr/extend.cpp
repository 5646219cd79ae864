/*
 * Opens PDF files in tool windows for the extended screens and passes the client's signals on to
 * the window they name. createExtendedPdfWidget asks canOpenExtended first, then builds the
 * window, connects and fills it through openNewExtendedWindow, and last gives it to
 * manageExtendedPdfWidget, which wires the page and close signals, enters it in m_extendWidgets
 * and announces it. The limit on open windows goes by that list. The creators for H5, PPT and
 * Excel windows do no more than report through notBuilt.
 */
#include "sharingwidgetmgr.h"

#include "common/notbuilt.h"
#include "pdf/qtextendedpdfshowwidget.h"

#include <LessonRoom/extendedscreenmgr.h>
#include <LinkEngine/model.h>

#include <QStackedWidget>

namespace {

constexpr int MostExtendedWindows = 2;

} // namespace

// The client drives the windows on extended screens by signals that name the window.
template <class Window, class Operation>
void SharingWidgetMgr::connectTo(Window *window, void (IPptMgr::*signal)(QWidget *), Operation operation)
{
    // With two windows open both lambdas run, and the one whose window is the target acts. The
    // window is also the context object, so Qt drops the connection with it and the captured
    // pointer is not used afterwards.
    connect(this, signal, window, [window, operation](QWidget *target) {
        if (target == window)
            (window->*operation)();
    });
}

bool SharingWidgetMgr::canOpenExtended(const QString &fileId)
{
    // Without authority the search is skipped, so an open window is not brought forward either. A
    // file that is already open is refused with extendWidgetActive in place of the toast.
    if (!m_authority || checkExistExtendCourseware(fileId))
        return false;
    // With one window open, 1 < 2 lets a second in; with two, 2 < 2 fails and the user is told.
    if (m_extendWidgets.size() < MostExtendedWindows)
        return true;
    emit extendFileToast(QStringLiteral("暂时仅支持添加两个课件"));
    return false;
}

void SharingWidgetMgr::openNewExtendedWindow(
    SharingWidget *window, const QSize &size, const std::function<void(const QRect &area)> &open)
{
    window->setWindowFlags(window->windowFlags() | Qt::Tool);
    createConnections(window);
    fillNewWindow(window, size, open);
}

void SharingWidgetMgr::createH5PptExtendWidget(
    const FileKey &fileKey, const QString &, const QString &, const QSize &, int, int)
{
    notBuilt("createH5PptExtendWidget", fileKey);
}

void SharingWidgetMgr::createH5PptExtendWidget(const FileKey &fileKey, const QString &, const QString &,
    QString, const QSize &, int, int, const QString &, int)
{
    notBuilt("createH5PptExtendWidget", fileKey);
}

void SharingWidgetMgr::createPptV10ExtendWidget(
    const FileKey &fileKey, const QString &, const QString &, const QString &, const QSize &, int)
{
    notBuilt("createPptV10ExtendWidget", fileKey);
}

void SharingWidgetMgr::createExtendedPdfWidget(FileKey fileKey, QString fileId, QString filename,
    QString pdfFileUrl, QSharedPointer<OpaqueCommonPod> pod)
{
    if (!canOpenExtended(fileId))
        return;

    auto *window = new QtExtendedPdfShowWidget(fileKey, nullptr, pod);
    maskLmsWindowFor(window, pod);
    // The lambda holds the parameters and the window by reference, so it has to run before this
    // method returns.
    openNewExtendedWindow(window, QtExtendedPdfShowWidget::OpeningSize,
        [&](const QRect &area) { window->openPdf(fileId, filename, area, pdfFileUrl); });
    manageExtendedPdfWidget(window);
}

void SharingWidgetMgr::createExcelExtendWidget(
    const FileKey &fileKey, const QString &, const QString &, const QString &)
{
    notBuilt("createExcelExtendWidget", fileKey);
}

void SharingWidgetMgr::manageExtendedPptWidget(H5PptExtendWidget *)
{
    notBuilt("manageExtendedPptWidget");
}

void SharingWidgetMgr::manageExtendedPdfWidget(QtExtendedPdfShowWidget *window)
{
    using Window = QtExtendedPdfShowWidget;

    connectTo(window, &IPptMgr::extendPdfNextPage, &Window::nextPage);
    connectTo(window, &IPptMgr::extendPdfPrePage, &Window::prevPage);
    connectTo(window, &IPptMgr::extendPdfFitPage, &Window::onFitPageClicked);
    connectTo(window, &IPptMgr::extendPdfFitWidth, &Window::onFitWidthClicked);
    // The flag is turned round: free reading on means synchronised scrolling off.
    connect(this, &IPptMgr::extendPdfFreeRead, window, [window](QWidget *target, bool freeRead) {
        if (target == window)
            window->onSyncScrollStatusChanged(!freeRead);
    });
    connect(this, &IPptMgr::extendSharingClose, window, [this, window](QWidget *target) {
        if (target != window)
            return;
        const auto model = Model::getInstance();
        const QString fileId = window->fileId();
        // Out of the list before it closes, so that the file no longer counts towards the limit.
        // The id is copied earlier because the window may not outlive the closing.
        m_extendWidgets.removeAll(window);
        if (model && model->isLogIn())
            window->onCloseTriggered();
        else
            window->close();
        ExtendedScreenMgr::instance().delOpenedExtend(fileId);
    });

    m_extendWidgets.append(window);
    emit extendPdfCreat(window, window->stackedWidget(), window->filename(), window->getFileKey().fileType);
}

void SharingWidgetMgr::manageExtendedExcelWidget(ExcelShowExtendWidget *)
{
    notBuilt("manageExtendedExcelWidget");
}
