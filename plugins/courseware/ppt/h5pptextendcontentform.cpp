#include "h5pptextendcontentform.h"

#include "common/extendedpagebar.h"
#include "common/playerkind.h"
#include "sharingwidget/sharingwidget.h"
#include "ui_h5pptextendcontentform.h"

#include <KvoBasicWidgets/extenedpageswitch.h>

H5PptExtendContentForm::H5PptExtendContentForm(QWidget *parent, QWidget *window, int pptType)
    : SlideFormBase(parent, window, pptType)
    , ui(new Ui::H5PptExtendContentForm)
    , m_pageBar(new ExtendedPageBar(this, window))
{
    ui->setupUi(this);
    ui->titleWidget->setVisible(!m_pageBar->follows());

    ExtenedPageSwitch *pageSwitch = m_pageBar->pageSwitch();
    pageSwitch->setStepwise(); // by animations: the first and the last slide have some too
    connect(pageSwitch, &ExtenedPageSwitch::prePageBtn, this, &H5PptExtendContentForm::onBackwardClicked);
    connect(pageSwitch, &ExtenedPageSwitch::nextPageBtn, this, &H5PptExtendContentForm::onForwardClicked);
    if (const auto *shared = qobject_cast<SharingWidget *>(window))
        connect(shared, &SharingWidget::sigFreeReadChanged, m_pageBar, &ExtendedPageBar::setFreeRead);
    setUpPlayer(ui->webview);
}

H5PptExtendContentForm::~H5PptExtendContentForm() = default;

void H5PptExtendContentForm::setFileKey(const FileKey &key)
{
    SlideFormBase::setFileKey(key);
    ui->coursewareName->setText(key.fileName);
    if (key.previewParams && key.previewParams->initialPage > 0)
        webview()->setInitialPage(key.previewParams->initialPage);
}

void H5PptExtendContentForm::updateNoteNeedToShow(bool allowed)
{
    if (pptType() >= DeckV10 && isEClassroomMode() && !allowed)
        emit noteNeedToShowChanged(false, false);
}

void H5PptExtendContentForm::onBackwardClicked()
{
    qInfo() << "user clicked backward";
    turnByUser(&PPTWebview::turnToPrevStep, QStringLiteral("上一页"));
}

void H5PptExtendContentForm::onForwardClicked()
{
    qInfo() << "user clicked forward";
    turnByUser(&PPTWebview::turnToNextStep, QStringLiteral("下一页"));
}

void H5PptExtendContentForm::updatePageLabel(int current, int total)
{
    m_pageBar->showPage(current, total);
    emit signalPageChanged(current, total);
}

void H5PptExtendContentForm::clickPrevious()
{
    onBackwardClicked();
}

void H5PptExtendContentForm::clickNext()
{
    onForwardClicked();
}
