#include "h5pptextendcontentform.h"

#include "common/playerkind.h"
#include "sharingwidget/sharingwidget.h"
#include "ui_h5pptextendcontentform.h"

#include <KvoBasicWidgets/extenedpageswitch.h>
#include <KvoBasicWidgets/extenedpageswitchunable.h>
#include <LinkEngine/model.h>

namespace {

constexpr int SwitchMargin = 28;

bool isFollower()
{
    const auto model = Model::getInstance();
    return model && !model->isTeacher(0);
}

} // namespace

H5PptExtendContentForm::H5PptExtendContentForm(QWidget *parent, QWidget *window, int pptType)
    : SlideFormBase(parent, window, pptType)
    , ui(new Ui::H5PptExtendContentForm)
    , m_follows(isFollower())
    , m_pageSwitch(new ExtenedPageSwitch(window))
{
    ui->setupUi(this);
    ui->titleWidget->setVisible(!m_follows);

    m_pageSwitch->setObjectName(QStringLiteral("pageSwitch"));
    m_pageSwitch->setStepwise(); // by animations: the first and the last slide have some too
    m_pageSwitch->setMinPage(1);
    connect(m_pageSwitch, &ExtenedPageSwitch::prePageBtn, this, &H5PptExtendContentForm::onBackwardClicked);
    connect(m_pageSwitch, &ExtenedPageSwitch::nextPageBtn, this, &H5PptExtendContentForm::onForwardClicked);
    if (m_follows) {
        m_pageNumber = new ExtenedPageSwitchUnable(window);
        m_pageNumber->setObjectName(QStringLiteral("pageNumber"));
        m_pageNumber->setFixedSize(96, 36);
        m_pageNumber->setMinPage(1);
        m_pageSwitch->hide();
        if (auto *shared = qobject_cast<SharingWidget *>(window)) {
            connect(shared, &SharingWidget::sigFreeReadChanged, this, [this](bool free) {
                m_pageSwitch->setVisible(free);
                m_pageNumber->setVisible(!free);
                (free ? static_cast<QWidget *>(m_pageSwitch) : m_pageNumber)->raise();
            });
        }
    }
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
    m_pageSwitch->setMaxPage(total);
    m_pageSwitch->setCurrentPage(current);
    if (m_pageNumber) {
        m_pageNumber->setMaxPage(total);
        m_pageNumber->setCurrentPage(current);
    }
    emit signalPageChanged(current, total);
}

void H5PptExtendContentForm::clickPrevious()
{
    emit m_pageSwitch->prePageBtn();
}

void H5PptExtendContentForm::clickNext()
{
    emit m_pageSwitch->nextPageBtn();
}

void H5PptExtendContentForm::resizeEvent(QResizeEvent *event)
{
    const int left = m_follows ? (width() - m_pageSwitch->width()) / 2 : SwitchMargin;
    const QPoint place(left, height() - m_pageSwitch->height() - SwitchMargin);
    m_pageSwitch->move(place);
    if (m_pageNumber)
        m_pageNumber->move(place);
    SlideFormBase::resizeEvent(event);
}
