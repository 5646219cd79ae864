#include "ppterrorwidget.h"

#include "common/textid.h"
#include "ui_ppterrorwidget.h"

PptErrorWidget::PptErrorWidget(QWidget *parent)
    : QWidget(parent)
    , ui(new Ui::PptErrorWidget)
{
    const auto proposal = [](const char *id) { return QString(QChar(0xB7)) + trId(id); };
    ui->setupUi(this);
    ui->errorTips->setText(trId("ID_Courseware_Loading_Failed"));
    ui->label_sloution->setText(trId("ID_Courseware_TrySolutions"));
    ui->label_error1->setText(proposal("ID_Courseware_Reopen"));
    ui->label_error2->setText(proposal("ID_Courseware_ReenterClassroom"));
}

PptErrorWidget::~PptErrorWidget() = default;

// What the user can do is worth more than the picture.
void PptErrorWidget::resizeEvent(QResizeEvent *event)
{
    constexpr int LeastHeightWithPicture = 320;
    constexpr QSize Proposals(380, 98);
    const bool hasPicture = height() >= LeastHeightWithPicture;
    ui->errorIcon->setVisible(hasPicture);
    const QMargins margins = layout()->contentsMargins();
    const int room = width() - margins.left() - margins.right();
    ui->loadingfailedpage->setMinimumSize(qMin(Proposals.width(), room), hasPicture ? Proposals.height() : 0);
    QWidget::resizeEvent(event);
}

void PptErrorWidget::setFromClassroom(bool fromClassroom)
{
    ui->label_error2->setVisible(fromClassroom);
}

void PptErrorWidget::setErrorCode(int code)
{
    ui->errorCode->setText(QString::number(code));
}
