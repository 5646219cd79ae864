/*
 * Joins the bar below a document to PdfFormBase, which loads, turns and scales the pages. Clicks
 * go to the base through setCurrentPage and setFitMode; the base answers through overrides such as
 * setCurrentPageText and setControlEnabled, which keep the bar in step. Once setEdocFileUrl has
 * made an online document, that takes the place of the pdf, and isLoaded, totalPage and url speak
 * for it. The check state of the buttons is state too: resizeEvent and eventFilter read it.
 */
#include "pdfform.h"

#include "common/onlinedoctoken.h"
#include "common/textid.h"
#include "documentEditor/documenteditorform.h"
#include "pdfsidepanel.h"
#include "ui_pdfform.h"

#include <KvoBase/kvosettings.h>

#include <QTimer>

PdfForm::PdfForm(QWidget *parent)
    : PdfFormBase(parent)
    , ui(new Ui::PdfForm)
{
    ui->setupUi(this);
    ui->widgetBottom->setObjectName("SharingWidgetBottom");
    ui->btn_thumbnail->setToolTip(trId("ID_pdfform_BookmarksAndPages"));
    ui->btn_prevPage->setToolTip(trId("ID_pdfform_PreviousPage"));
    ui->btn_nextPage->setToolTip(trId("ID_pdfform_NextPage"));
    ui->spinBox_currentPage->setToolTip(trId("ID_pdfform_GoToPage"));
    ui->spinBox_currentPage->setAttribute(Qt::WA_NoMousePropagation); // a double click selects its number
    ui->toolButtonFitPage->setToolTip(trId("ID_FitPageSize"));
    ui->toolButtonFitWidth->setToolTip(trId("ID_FitWindowWidth"));

    // The pointer names the base's slot, but the call is virtual, so the override in this class
    // runs.
    connect(ui->btn_prevPage, &QToolButton::clicked, this, &PdfFormBase::onPrevPageClicked);
    connect(ui->btn_nextPage, &QToolButton::clicked, this, &PdfFormBase::onNextPageClicked);
    connect(ui->btn_thumbnail, &QToolButton::toggled, this, [this](bool on) { slideSidePanel(on); });
    connect(ui->spinBox_currentPage, &QSpinBox::editingFinished, this, &PdfForm::onCurrentPageFinishEdit);
    connect(ui->toolButtonFitPage, &QToolButton::clicked, this, &PdfForm::onFitPageClicked);
    connect(ui->toolButtonFitWidth, &QToolButton::clicked, this, [this] { fit(0); });
    connect(this, &PdfFormBase::signalPdfReady, this, [this] {
        setFocus(); // no other keys are wanted in its window
        emit signalPdfStatus(true);
    });

    // Needs the widgets that setupUi has made. It can't run in the base's constructor: the virtual
    // setControlEnabled(false) at its end would not reach the override here, and the bar would
    // start enabled.
    setUp(Parts(*ui));
    setFromClassroom(false);
    setDownloadLimit(
        KvoSettings::instance(QString())->getBackgroundConfig("DownloadSpeedLimit", 0).toLongLong());
    setCacheEnable(true);
    takeKeys();
    scrollArea()->viewport()->installEventFilter(this);
    ui->spinBox_currentPage->installEventFilter(this);
    setCurrentPageText(0, 0);
}

PdfForm::~PdfForm() = default;

void PdfForm::useLightTheme(bool light)
{
    if (light) {
        ui->widgetBottom->setFixedHeight(48);
        ui->btn_thumbnail->setFixedSize(26, 20);
        ui->spinBox_currentPage->setFixedSize(38, 22);
    }
    PdfFormBase::useLightTheme(light);
}

QWidget *PdfForm::bottomWidget() const
{
    return ui->widgetBottom;
}

void PdfForm::setBottomWidgetVisible(bool visible)
{
    ui->widgetBottom->setVisible(visible);
}

void PdfForm::setEdocFileUrl(const QUrl &url, const QString &fileId)
{
    dropDocument();
    // Unchecking the button also slides the side panel away, through its toggled signal.
    ui->btn_thumbnail->setChecked(false);
    if (!m_onlineDocument) {
        m_onlineDocument = new DocumentEditorForm(this);
        m_onlineDocument->setObjectName("page_edoc");
        ui->stackedWidget->addWidget(m_onlineDocument);
    }
    ui->stackedWidget->setCurrentWidget(m_onlineDocument);
    setFocusProxy(m_onlineDocument);
    // Captures url by value, since the answer may come after this call has returned.
    askOnlineDocPermission(this, fileId, [this, url](const QJsonObject &info, int permission) {
        m_onlineDocument->setFileLocation(url, onlineDocToken(info, permission, url));
    });
}

// --- For printing

bool PdfForm::isLoaded() const
{
    return m_onlineDocument ? m_onlineDocument->isHtmlReady() : hasPages();
}

int PdfForm::totalPage() const
{
    return m_onlineDocument ? m_onlineDocument->totalPage() : pageCount();
}

QUrl PdfForm::url() const
{
    return m_onlineDocument ? QUrl() : location();
}

// --- Document

void PdfForm::showErrorMsg(int errorCode, const QString &errorString)
{
    PdfFormBase::showErrorMsg(errorCode, errorString);
    // An error that comes while pages are still held reports true, since the document remains
    // readable.
    emit signalPdfStatus(hasPages());
}

void PdfForm::setCurrentPageText(int page, int count)
{
    // The maximum goes first, because a spin box cuts its value to its range: coming from 10 pages
    // to 50, page 30 would otherwise end as 10. qMax keeps the range valid when there is no
    // document.
    ui->spinBox_currentPage->setMaximum(qMax(1, count));
    ui->spinBox_currentPage->setValue(page);
    ui->label_totalPage->setText(QString::number(count));
    setPageIndicatorVisible(count > 0);
}

void PdfForm::setPageIndicatorVisible(bool visible)
{
    ui->spinBox_currentPage->setVisible(visible);
    ui->label_separator->setVisible(visible);
    ui->label_totalPage->setVisible(visible);
}

// Also when the user has only left the field.
void PdfForm::onCurrentPageFinishEdit()
{
    // The field counts from 1 and the pages from 0, so 5 in the field means page index 4.
    const int page = ui->spinBox_currentPage->value() - 1;
    if (page != currentPage())
        setCurrentPage(page, true);
    setFocus();
}

void PdfForm::onPrevPageClicked()
{
    // At index 0 this hands -1 to setCurrentPage, where the base's version would do nothing. It
    // also goes past turnPage, so no operation is reported.
    setCurrentPage(currentPage() - 1, true);
}

void PdfForm::clickPrevious()
{
    // A disabled button ignores click(), so a swipe can't turn pages that the bar itself would not
    // turn.
    ui->btn_prevPage->click();
}

void PdfForm::clickNext()
{
    ui->btn_nextPage->click();
}

void PdfForm::setControlEnabled(bool enabled)
{
    ui->widget->setEnabled(enabled);
    ui->widget_left->setEnabled(enabled);
    ui->spinBox_currentPage->setEnabled(enabled);
    if (!enabled)
        ui->btn_thumbnail->setChecked(false);
    PdfFormBase::setControlEnabled(enabled);
}

// --- Fit

void PdfForm::onFitPageClicked()
{
    if (isFitPageSupported()) {
        fit(1);
        return;
    }
    // The click has already checked the button, so it is unchecked again when the pages differ in
    // size.
    ui->toolButtonFitPage->setChecked(false);
    emit signalNotSupportFitPage();
}

void PdfForm::fit(int mode)
{
    // Sets both buttons outright: a second click on the active one has just toggled it off, and
    // this checks it again.
    ui->toolButtonFitPage->setChecked(mode == 1);
    ui->toolButtonFitWidth->setChecked(mode == 0);
    setFitMode(mode);
}

QSize PdfForm::viewportSize() const
{
    return ui->stackedWidget->size() - QSize(0, extraHeight());
}

void PdfForm::resizeEvent(QResizeEvent *event)
{
    PdfFormBase::resizeEvent(event);
    // The base hides the side panel at each resize; the button remembers whether it was open.
    sidePanel()->setVisible(ui->btn_thumbnail->isChecked());
}

bool PdfForm::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::FocusIn && watched == ui->spinBox_currentPage)
        QTimer::singleShot(0, ui->spinBox_currentPage, &QSpinBox::selectAll); // after the press
    // The steps sent by fakeScrollUp and fakeScrollDown pass this filter as well and are swallowed
    // likewise.
    if (event->type() == QEvent::Wheel && watched == scrollArea()->viewport()
        && ui->toolButtonFitPage->isChecked())
        return true; // a whole page is turned, not scrolled
    return PdfFormBase::eventFilter(watched, event);
}
