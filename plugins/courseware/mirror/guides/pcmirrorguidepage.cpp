/*
 * Switches between two guides with a pair of buttons and passes the casting code and the hotspot
 * state on to the first guide. A click ends up in choose(), which turns the page, blocks both
 * buttons for a while and tells the outside with mirrorTypeChanged. The ratio comes from the
 * widget two levels up, read whenever this page is resized, and the first guide gets a ratio that
 * may be smaller.
 */
#include "pcmirrorguidepage.h"

#include "appleguidepage.h"
#include "common/textid.h"
#include "guideparts.h"
#include "pcmirrorsubpage.h"
#include "ui_pcmirrorguidepage.h"

#include <QTimer>

namespace {

constexpr int PauseMs = 1000; // the next way of casting has to get ready

} // namespace

PcMirrorGuidePage::PcMirrorGuidePage(QWidget *parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::PcMirrorGuidePage>())
    , m_subPage(new PcMirrorSubPage(this))
    , m_appleGuidePage(new AppleGuidePage(this))
{
    ui->setupUi(this);
    setMinimumSize(1, 1); // its measures follow the size, not the other way round
    // The type in choose() is used as the index in this stack, so the order has to stay: 0 for
    // m_subPage, 1 for m_appleGuidePage.
    ui->stackedWidget_2->addWidget(m_subPage);
    ui->stackedWidget_2->addWidget(m_appleGuidePage);
    ui->zembraMirrorBtn->setText(trId("ID_kvomirror_ZembraMirror"));
    ui->appleMirrorBtn->setText(trId("ID_mirror_AppleMirror"));
    // setChecked doesn't emit clicked, so choose() can set the buttons without calling itself.
    connect(ui->zembraMirrorBtn, &QPushButton::clicked, this, [this] { choose(0); });
    connect(ui->appleMirrorBtn, &QPushButton::clicked, this, [this] { choose(1); });
}

PcMirrorGuidePage::~PcMirrorGuidePage() = default;

void PcMirrorGuidePage::choose(int type)
{
    const auto setEnabled = [this](bool enabled) {
        ui->zembraMirrorBtn->setEnabled(enabled);
        ui->appleMirrorBtn->setEnabled(enabled);
    };
    // Both states are set outright, because a click flips a checkable button: choosing the current
    // guide again would otherwise leave it unchecked.
    ui->zembraMirrorBtn->setChecked(type == 0);
    ui->appleMirrorBtn->setChecked(type == 1);
    ui->stackedWidget_2->setCurrentIndex(type);
    setEnabled(false);
    // The lambda is copied into the timer, so it outlives this call. With this page as context, it
    // is dropped if the page is destroyed during the pause.
    QTimer::singleShot(PauseMs, this, [setEnabled] { setEnabled(true); });
    emit mirrorTypeChanged(type);
}

void PcMirrorGuidePage::setMirrorCode(const QString &url, const QString &code)
{
    m_subPage->setMirrorCode(url, code);
}

void PcMirrorGuidePage::setHotspotEnabled(bool on)
{
    m_subPage->setHotspotEnabled(on);
}

void PcMirrorGuidePage::setRatio(float ratio)
{
    // Has to come before the first guide's ratio is worked out, because that subtracts the title's
    // height.
    ui->title_widget->setFixedHeight(scaled(92, ratio));
    ui->widget->setFixedHeight(scaled(50, ratio));
    ui->widget->setContentsMargins(scaled(6, ratio), 0, scaled(6, ratio), 0);
    ui->widget->setStyleSheet(
        QStringLiteral("border-radius:%1px;background:#292929;").arg(double(24 * ratio)));
    // The first value is used as padding and as corner radius. It is half the button's height, 20
    // of 40, which gives the checked button round ends.
    for (QPushButton *button : {ui->zembraMirrorBtn, ui->appleMirrorBtn}) {
        button->setFixedHeight(scaled(40, ratio));
        button->setStyleSheet(
            QStringLiteral("QPushButton{padding-left:%1px;padding-right:%1px;text-align: center;border:none;"
                           "background:transparent;color:#808080;font-size:%2px;}"
                           "QPushButton:checked{color:#e2e2e2;background-color:#3B3B3B;border-radius:%1px;}")
                .arg(scaled(20, ratio))
                .arg(qMax(1, scaled(16, ratio))));
    }
    // It was designed for a larger window, and has less than this one.
    const float fitting = qMin(width() / 1104.0F, (height() - ui->title_widget->height()) / 601.0F);
    // On a page 1104 wide and 693 high with a title of 92, fitting is the smaller of 1104/1104 and
    // 601/601, so 1. A ratio of 1.2 is then cut to 1 here, while the title and the buttons keep
    // 1.2.
    m_subPage->setRatio(qMin(ratio, fitting));
}

void PcMirrorGuidePage::resizeEvent(QResizeEvent *event)
{
    // Either level may be missing, and then the measures stay as they are. An owner of 900 by 980
    // gives the smaller of 1 and 2, so 1.
    const QWidget *owner = parentWidget() ? parentWidget()->parentWidget() : nullptr;
    if (owner)
        setRatio(qMin(owner->width() / 900.0F, owner->height() / 490.0F));
    QWidget::resizeEvent(event);
}
