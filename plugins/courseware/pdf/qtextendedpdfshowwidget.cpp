/*
 * Shows a document on an extended screen and lets the client steer it. handToClient() connects the
 * client's signals to the page and fit methods here, and page changes go back to it through
 * manager(). The fit methods record the read mode in the shared status, send it and then change
 * the form, and onPdfReady() uses the same two methods to apply the mode that the window starts
 * with.
 */
#include "qtextendedpdfshowwidget.h"

#include "extendedpdfcontrolform.h"
#include "sharingwidgetmgr/extendedsignals.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoCoreEngine/imsignalobject.h>
#include <KvoWidgets/kvogestureguidewidget.h>
#include <LinkEngine/model.h>

#include <QStackedWidget>
#include <QTimer>
#include <QVBoxLayout>

namespace {

// Initialised when the program or library is loaded; the variable exists for the sake of the
// registration.
const bool registered = WindowFactory::addExtended(SharingWidget::Pdf, ListData::Pdf,
    [](const FileKey &key) { return new QtExtendedPdfShowWidget(key, nullptr, {}); });

} // namespace

QtExtendedPdfShowWidget::QtExtendedPdfShowWidget(
    FileKey key, QWidget *parent, const QSharedPointer<OpaqueCommonPod> &context)
    : PdfWindowBase(key, parent, context)
    , m_form(new ExtendedPdfControlForm(this))
{
    // The base class keeps a private m_form of its own, which is null until this call. The one
    // here has the derived type.
    setUpForm(m_form);
    m_form->setEClassroomMode(m_widgetMgr->isEClassroomMode());
    qInfo() << "777777: "
            << "QtExtendedPdfShowWidget::prepareLayout" << !Model::getInstance().isNull() << m_isTeacher;
    if (m_isTeacher)
        m_containerLayout->addWidget(m_titleBar);
    m_containerLayout->addWidget(m_form, 1);
    showGestureGuide(KvoGestureGuideWidget::Extended);

    connect(m_form, &ExtendedPdfControlForm::signalPageChanged, this, [this](int curPage, int totalPage) {
        // Asked at each page change, since there may be no client.
        if (manager())
            emit manager()->extendPdfPageChanged(this, curPage, totalPage);
    });
    // The user's last choice goes into the status before any document is loaded; a status that is
    // read later may replace it.
    if (isReadModeShared())
        setReadMode(lastReadMode());
}

QStackedWidget *QtExtendedPdfShowWidget::stackedWidget() const
{
    return m_form->stackedWidget();
}

void QtExtendedPdfShowWidget::nextPage()
{
    m_form->onNextPageClicked();
}

void QtExtendedPdfShowWidget::prevPage()
{
    m_form->onPrevPageClicked();
}

void QtExtendedPdfShowWidget::showOpened()
{
    m_form->setCoursewareName(filename());
    show();
}

void QtExtendedPdfShowWidget::onPdfReady()
{
    PdfWindowBase::onPdfReady();
    // Waits for the event loop, so the base class has finished its resizing before the form fits
    // the pages. Both calls also send the status.
    QTimer::singleShot(0, this, [this] {
        if (readMode() == 0)
            onFitWidthClicked();
        else
            onFitPageClicked();
    });
}

void QtExtendedPdfShowWidget::onFitPageClicked()
{
    // Returning before setReadMode() leaves the earlier mode in the status, and nothing is sent
    // that this form can't show.
    if (!m_form->isFitPageSupported()) {
        emit ImSignalObject::instance()->signalNotSupportFitPage(filename());
        return;
    }
    setReadMode(1);
    emit ImSignalObject::instance()->signalFitPageSuccess(filename());
    sendStatus();
    m_form->fitPage();
}

void QtExtendedPdfShowWidget::onFitWidthClicked()
{
    setReadMode(0);
    emit ImSignalObject::instance()->signalFitWidthSuccess(filename());
    // Has to follow setReadMode(), as the status is written from the mode set there.
    sendStatus();
    m_form->fitWidth();
}

void QtExtendedPdfShowWidget::showReadMode(quint8 mode)
{
    m_form->setReadMode(mode);
}

void QtExtendedPdfShowWidget::setFreeReading(bool free, bool follows)
{
    emit sigFreeReadChanged(free);
    // The signal goes out for everyone, but the form's controls are changed just for those who
    // follow.
    if (follows)
        m_form->updateControlEnabled(free, false);
}

void QtExtendedPdfShowWidget::onWatchedKeysPressed(QKeyEvent *event)
{
    m_form->onWatchedKeysPressed(event);
}

QPixmap QtExtendedPdfShowWidget::captureContent()
{
    // Takes the form with the widgets inside it, without the title bar, which lies beside it in
    // the layout.
    return m_form->grab();
}

void QtExtendedPdfShowWidget::handToClient()
{
    using Window = QtExtendedPdfShowWidget;

    IPptMgr *client = manager();
    if (!client)
        return;
    // The connections are made before extendPdfCreat is emitted, so a client that answers at once
    // is already heard.
    onExtendedSignal(client, &IPptMgr::extendPdfNextPage, this, &Window::nextPage);
    onExtendedSignal(client, &IPptMgr::extendPdfPrePage, this, &Window::prevPage);
    onExtendedSignal(client, &IPptMgr::extendPdfFitPage, this, &Window::onFitPageClicked);
    onExtendedSignal(client, &IPptMgr::extendPdfFitWidth, this, &Window::onFitWidthClicked);
    onExtendedSignal(client, &IPptMgr::extendPdfFreeRead, this, &Window::setFreeRead);
    m_widgetMgr->manageExtendedWindow(this);
    emit client->extendPdfCreat(this, stackedWidget(), filename(), getFileKey().fileType);
}
