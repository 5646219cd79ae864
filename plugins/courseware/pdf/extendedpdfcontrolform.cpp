/*
 * Joins the page view of PdfFormBase to an ExtendedPageBar: the bar's page switch drives the
 * base's page turning, and the current page goes back to the bar and out by signal. When the bar
 * follows, the title is hidden and only free reading decides about control. Otherwise the value
 * that callers pass counts.
 */
#include "extendedpdfcontrolform.h"

#include "common/extendedpagebar.h"
#include "common/kvowidgetshadowradiusmgr.h"
#include "sharingwidget/sharingwidget.h"
#include "ui_extendedpdfcontrolform.h"

#include <KvoBasicWidgets/extenedpageswitch.h>

ExtendedPdfControlForm::ExtendedPdfControlForm(QWidget *parent)
    : PdfFormBase(parent)
    , ui(new Ui::ExtendedPdfControlForm)
    , m_pageBar(new ExtendedPageBar(this, parent))
{
    ui->setupUi(this);
    ui->titleWidget->setVisible(!m_pageBar->follows());

    const ExtenedPageSwitch *pageSwitch = m_pageBar->pageSwitch();
    connect(pageSwitch, &ExtenedPageSwitch::prePageBtn, this, &PdfFormBase::onPrevPageClicked);
    connect(pageSwitch, &ExtenedPageSwitch::nextPageBtn, this, &PdfFormBase::onNextPageClicked);
    // Under any other parent, setFreeRead() has to be called directly.
    if (const auto *window = qobject_cast<SharingWidget *>(parent))
        connect(window, &SharingWidget::sigFreeReadChanged, this, &ExtendedPdfControlForm::setFreeRead);
    setUp(Parts(*ui));
}

ExtendedPdfControlForm::~ExtendedPdfControlForm() = default;

void ExtendedPdfControlForm::setCoursewareName(const QString &name)
{
    ui->coursewareName->setText(name);
}

void ExtendedPdfControlForm::setEClassroomMode(bool on)
{
    m_eClassroomMode = on;
    if (on)
        KvoWidgetShadowRadiusMgr::instance()->setWidgetBackground(ui->stackedWidget, "black", true);
}

void ExtendedPdfControlForm::fitPage()
{
    if (isFitPageSupported())
        setFitMode(1);
}

void ExtendedPdfControlForm::updateControlEnabled(bool enabled, bool skip)
{
    // With skip the present state stays as it is. Without pages, control is never asked for.
    if (!skip)
        setControlEnabled(hasPages() && enabled);
}

void ExtendedPdfControlForm::setFreeRead(bool freeRead)
{
    if (!m_pageBar->follows())
        return;
    // Stored before setControlEnabled() is called, which reads this field and not its argument
    // when the bar follows.
    m_freeRead = freeRead;
    m_pageBar->setFreeRead(freeRead);
    setControlEnabled(freeRead);
}

void ExtendedPdfControlForm::setCurrentPageText(int page, int count)
{
    m_pageBar->showPage(page, count);
    emit signalPageChanged(page, count);
}

void ExtendedPdfControlForm::clickPrevious()
{
    onPrevPageClicked();
}

void ExtendedPdfControlForm::clickNext()
{
    onNextPageClicked();
}

void ExtendedPdfControlForm::setControlEnabled(bool enabled)
{
    // So updateControlEnabled(true, false) gives no control on a following screen until free
    // reading is on.
    PdfFormBase::setControlEnabled(m_pageBar->follows() ? m_freeRead : enabled);
}

QSize ExtendedPdfControlForm::viewportSize() const
{
    // isHidden() and not isVisible(): a title whose window isn't shown yet is not visible either,
    // but will take its room. With a title of 40 and no extra height, 800x600 leaves 800x560.
    const int titleHeight = ui->titleWidget->isHidden() ? 0 : ui->titleWidget->height();
    return size() - QSize(0, extraHeight() + titleHeight);
}
