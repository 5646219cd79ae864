#include "extendedpdfcontrolform.h"

#include "sharingwidget/sharingwidget.h"

#include "common/kvowidgetshadowradiusmgr.h"
#include "ui_extendedpdfcontrolform.h"

#include <KvoBasicWidgets/extenedpageswitch.h>
#include <KvoBasicWidgets/extenedpageswitchunable.h>
#include <LinkEngine/model.h>

static bool isFollower()
{
    const auto model = Model::getInstance();
    return model && !model->isTeacher();
}

ExtendedPdfControlForm::ExtendedPdfControlForm(QWidget *parent)
    : PdfFormBase(parent)
    , ui(new Ui::ExtendedPdfControlForm)
    , m_follows(isFollower())
    , m_pageSwitch(new ExtenedPageSwitch(parent))
{
    ui->setupUi(this);
    ui->titleWidget->setVisible(!m_follows);

    m_pageSwitch->setObjectName("pageSwitch");
    m_pageSwitch->setMinPage(1);
    connect(m_pageSwitch, &ExtenedPageSwitch::prePageBtn, this, &PdfFormBase::onPrevPageClicked);
    connect(m_pageSwitch, &ExtenedPageSwitch::nextPageBtn, this, &PdfFormBase::onNextPageClicked);
    if (m_follows) {
        m_pageNumber = new ExtenedPageSwitchUnable(parent);
        m_pageNumber->setObjectName("pageNumber");
        m_pageNumber->setMinPage(1);
        m_pageNumber->setFixedSize(96, 36);
        m_pageSwitch->hide();
        if (auto *window = qobject_cast<SharingWidget *>(parent))
            connect(window, &SharingWidget::sigFreeReadChanged, this, &ExtendedPdfControlForm::setFreeRead);
    }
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
    if (!skip)
        setControlEnabled(hasPages() && enabled);
}

void ExtendedPdfControlForm::setFreeRead(bool freeRead)
{
    if (!m_follows)
        return;
    m_freeRead = freeRead;
    m_pageSwitch->setVisible(freeRead);
    m_pageNumber->setVisible(!freeRead);
    setControlEnabled(freeRead);
}

void ExtendedPdfControlForm::setCurrentPageText(int page, int count)
{
    m_pageSwitch->setMaxPage(count);
    m_pageSwitch->setCurrentPage(page);
    if (m_pageNumber) {
        m_pageNumber->setMaxPage(count);
        m_pageNumber->setCurrentPage(page);
    }
    emit signalPageChanged(page, count);
}

void ExtendedPdfControlForm::clickPrevious()
{
    emit m_pageSwitch->prePageBtn();
}

void ExtendedPdfControlForm::clickNext()
{
    emit m_pageSwitch->nextPageBtn();
}

void ExtendedPdfControlForm::setControlEnabled(bool enabled)
{
    PdfFormBase::setControlEnabled(m_follows ? m_freeRead : enabled);
}

void ExtendedPdfControlForm::resizeEvent(QResizeEvent *event)
{
    const int top = height() - m_pageSwitch->height() - 28;
    const int left = m_follows ? (width() - m_pageSwitch->width()) / 2 : 28;
    m_pageSwitch->move(left, top);
    if (m_pageNumber)
        m_pageNumber->move(left, top);
    PdfFormBase::resizeEvent(event);
}
