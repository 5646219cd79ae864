/*
 * Lets the user choose whether sound is played here and shared, and which devices may cast. Sound
 * choices are stored here and then emitted for the owner to apply; the permission goes straight to
 * KvoMirrorControl. Clicks, captions and voice commands all end in the same buttons, so each way
 * runs through the same handlers. The constructor loads the stored state, and setRatio lays
 * everything out for a given scale and can be called repeatedly.
 */
#include "kvomirrorsettingwidget.h"

#include "common/textid.h"
#include "guideparts.h"
#include "ui_kvomirrorsettingwidget.h"

#include <KvoBase/aisignals.h>
#include <KvoBase/kvosettings.h>
#include <KvoBasicWidgets/controlcenterbackground.h>
#include <KvoWidgets/kvomirrorcontrol.h>
#include <KvoWidgets/stylesheetfactory.h>

#include <QMouseEvent>

namespace {

// The key must be spelled exactly as where the constructor reads it, "Mirro" included, or the
// choice is lost at the next start.
void store(const char *key, const QVariant &value)
{
    KvoSettings::instance()->setSetting(QString::fromLatin1(key), value, true);
}

QString labelSheet(int pixels)
{
    return fontSheet(QStringLiteral("#E6E6E6"), pixels) + QStringLiteral("line-height:normal;");
}

} // namespace

KvoMirrorSettingWidget::KvoMirrorSettingWidget(QWidget *parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::KvoMirrorSettingWidget>())
{
    ui->setupUi(this);
    ui->label_title->setText(trId("ID_Settings"));
    ui->label_title1->setText(trId("ID_MirrorSettings_ShareSetting"));
    ui->label_playsound->setText(trId("ID_MirrorSettings_AudioOutput"));
    ui->label_sharesound->setText(trId("ID_MirrorSettings_AudioShare"));
    ui->label_title2->setText(trId("ID_SettingsWidget_Privacy"));
    ui->label->setText(trId("ID_MirrorSettings_AllowAllDevice"));
    ui->label_2->setText(trId("ID_MirrorSettings_AllowAllDeviceWindow"));
    ui->label_3->setText(trId("ID_MirrorSettings_NeedAgree"));
    makePopup(this);

    const KvoSettings *settings = KvoSettings::instance();
    const StyleSheetFactory *styles = StyleSheetFactory::classroomStyleSheetInstance();
    ui->playSoundCheckbox->setStyleSheet(styles->checkBoxStyleSheet());
    // Checked before stateChanged is connected, so loading a setting neither stores it again nor
    // emits a change.
    ui->playSoundCheckbox->setChecked(settings->getSetting(QStringLiteral("MirroPlaySound"), true).toBool());
    ui->shareSoundCheckbox->setStyleSheet(styles->checkBoxStyleSheet());
    ui->shareSoundCheckbox->setChecked(
        settings->getSetting(QStringLiteral("MirroShareSound"), true).toBool());
    connect(ui->playSoundCheckbox, &QCheckBox::stateChanged, this, [this](int state) {
        // The state is 0 or 2 for these boxes, but the setting is read back as a bool. Stored
        // before the signal, so a receiver finds the new value.
        store("MirroPlaySound", state != 0);
        emit playSoundStateChanged(state);
    });
    connect(ui->shareSoundCheckbox, &QCheckBox::stateChanged, this, [this](int state) {
        store("MirroShareSound", state != 0);
        emit shareSoundStateChanged(state);
    });

    // The ids 0, 1 and 2 are the permission values themselves: permission() is looked up by id and
    // idClicked hands the id to setPermission. Changing the order of the buttons would change what
    // a stored value means.
    int id = 0;
    for (QRadioButton *button : {ui->allow_all_btn, ui->allow_window_btn, ui->ask_btn}) {
        button->setStyleSheet(styles->radioButtonStyleSheet());
        ui->buttonGroup->setId(button, id++);
    }
    // A value without a button gives null and leaves the choice as it is in the form.
    if (QAbstractButton *button = ui->buttonGroup->button(KvoMirrorControl::permission()))
        button->setChecked(true);
    connect(ui->buttonGroup, &QButtonGroup::idClicked, this, &KvoMirrorControl::setPermission);
    ui->title_widget_7->hide();
    // The captions are labels apart from the buttons, so a press on them has to be caught by
    // eventFilter.
    for (QLabel *caption : {ui->label, ui->label_2, ui->label_3})
        caption->installEventFilter(this);

    connect(&AISignals::instance(), &AISignals::controlMirrorSettings, this,
        [this](MirrorOP op, bool on, bool &, QString &) { obey(op, on); });
}

KvoMirrorSettingWidget::~KvoMirrorSettingWidget() = default;

// setChecked emits stateChanged only on a real change, so asking for the present state does
// nothing. The radio buttons need click() instead: setChecked wouldn't emit idClicked, and the
// permission would never be set.
void KvoMirrorSettingWidget::obey(MirrorOP op, bool on)
{
    switch (op) {
    case MirrorOP::ShareSound:
        ui->shareSoundCheckbox->setChecked(on);
        break;
    case MirrorOP::PlaySound:
        ui->playSoundCheckbox->setChecked(on);
        break;
    case MirrorOP::AllowAll:
        ui->allow_all_btn->click();
        break;
    case MirrorOP::AllowWithWindow:
        ui->allow_window_btn->click();
        break;
    default:
        break;
    }
}

bool KvoMirrorSettingWidget::eventFilter(QObject *watched, QEvent *event)
{
    // Presses on a caption are passed to its button and end here; everything else takes the normal
    // way.
    if (event->type() != QEvent::MouseButtonPress)
        return QWidget::eventFilter(watched, event);

    if (watched == ui->label)
        ui->allow_all_btn->click();
    else if (watched == ui->label_2)
        ui->allow_window_btn->click();
    else if (watched == ui->label_3)
        ui->ask_btn->click();
    else
        return QWidget::eventFilter(watched, event);
    return true;
}

void KvoMirrorSettingWidget::setRatio(float ratio)
{
    // The background takes its ratio when it is made, so each new ratio needs a new one.
    delete m_background;
    m_background = new ControlCenterBackground(this, ratio, nullptr, true, true, QMargins(), true);

    // Cuts off fractions: 16 at a ratio of 0.8 is 12.8 and becomes 12.
    const auto px = [ratio](float size) { return scaled(size, ratio); };
    layout()->setContentsMargins(px(24), px(24), 0, 0);
    ui->title_widget->layout()->setContentsMargins(0, 0, 0, px(30));
    for (QWidget *row : {ui->title_widget_2, ui->title_widget_4, ui->scrollAreaWidgetContents_2})
        row->setFixedWidth(px(317));
    ui->title_widget_8->layout()->setContentsMargins(0, 0, 0, px(24));
    ui->title_widget_3->layout()->setContentsMargins(0, px(30), 0, px(24));
    ui->label_title->setStyleSheet(labelSheet(px(24)));
    ui->label_title1->setStyleSheet(labelSheet(px(20)));
    ui->label_title2->setStyleSheet(labelSheet(px(20)));
    for (QLabel *caption : {ui->label_playsound, ui->label_sharesound}) {
        caption->setFixedWidth(px(255));
        caption->setStyleSheet(labelSheet(px(14)));
    }
    // After the captions have their new widths and fonts, as the rows take their size from them.
    ui->title_widget_2->adjustSize();
    ui->title_widget_4->adjustSize();

    const StyleSheetFactory *styles = StyleSheetFactory::classroomStyleSheetInstance();
    // Both places %1 get the same number. The widget type is put in front below, so that one text
    // serves check boxes and radio buttons.
    const QString indicator = QStringLiteral("::indicator { width: %1px; height: %1px; }").arg(px(16));
    // setStyleSheet replaces the whole sheet, so the basic style has to be given again with the
    // size.
    for (QCheckBox *box : {ui->playSoundCheckbox, ui->shareSoundCheckbox})
        box->setStyleSheet(styles->checkBoxStyleSheet() + QStringLiteral("QCheckBox") + indicator);
    const QString radioSheet = styles->radioButtonStyleSheet() + QStringLiteral("QRadioButton") + indicator;
    for (QRadioButton *button : {ui->allow_all_btn, ui->allow_window_btn, ui->ask_btn}) {
        button->setFixedSize(px(24), px(24));
        button->setStyleSheet(radioSheet);
    }
    for (QLabel *caption : {ui->label, ui->label_2, ui->label_3}) {
        caption->setFixedWidth(px(280));
        caption->setStyleSheet(labelSheet(px(14)));
    }
    // The width is fixed first, so that adjustSize works out the height for it.
    for (QWidget *row : {ui->title_widget_5, ui->title_widget_6, ui->title_widget_7}) {
        row->setFixedWidth(px(317));
        row->adjustSize();
    }
    // Last, since the scrolled content takes its height from the rows resized above.
    ui->scrollAreaWidgetContents_2->adjustSize();
}
