/*
 * Fills a form with the ways of casting to this computer: the network, the hotspot and the
 * computer's name above, and cards with numbered steps below. The constructor sets the texts,
 * which stay fixed apart from the network's name and the hotspot. setMirrorCode feeds the embedded
 * code page and the download page together. Sizes change only through setRatio, which
 * PcMirrorGuidePage calls, and which hands the ratio on to both pages.
 */
#include "pcmirrorsubpage.h"

#include "common/textid.h"
#include "downloadappcodepage.h"
#include "guideparts.h"
#include "hotspotoffer.h"
#include "mirrorcodepage.h"
#include "networkline.h"
#include "ui_pcmirrorsubpage.h"

#include <LinkEngine/model.h>

#include <QDebug>
#include <QSysInfo>

namespace {

// What to choose on the other device, and what to do then.
QString chooseDevice(const QString &host, const char *then = nullptr)
{
    // The label shows rich text, so the host name is escaped. One arg() call fills both places, so
    // a "%2" in the translated text isn't replaced by the name.
    const QString choice
        = QStringLiteral("<font color=\"#a5a5a5\">%1 </font><font color=\"#E2E2E2\">%2</font>")
              .arg(trId("ID_Mirror_Select_Device"), host.toHtmlEscaped());
    // With a follow-up step, it goes on a second line in the same label; with null there is only
    // the choice.
    return then ? choice + QStringLiteral("<br><font color=\"#a5a5a5\">%1</font>").arg(trId(then)) : choice;
}

} // namespace

// The download page has no parent, so the unique_ptr alone owns it. The code page made below
// belongs to widget_3 instead, and Qt deletes it with the form.
PcMirrorSubPage::PcMirrorSubPage(QWidget *parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::PcMirrorSubPage>())
    , m_downloadAppCodePage(std::make_unique<DownloadAppCodePage>(nullptr))
    , m_hostName(QSysInfo::machineHostName())
{
    ui->setupUi(this);
    setMinimumSize(1, 1); // its measures follow the size, not the other way round
    ui->label_11->setText(trId("ID_Mirror_Guide1"));
    ui->label_12->setText(trId("ID_Mirror_Guide_Hotspot"));
    ui->grayLabel2->setText(trId("ID_Mirror_CurrentNetwork"));
    ui->grayLabel3->setText(trId("ID_Mirror_Guide11"));
    ui->grayLabel4->setText(trId("ID_UserInfo_PWD"));
    ui->grayLabel1->setText(trId("ID_deviceitemwidget_CurrentDevice"));
    ui->label_title11->setText(trId("ID_kvomirror_ZembraMirror"));
    ui->label_title12->setText(trId("ID_mirror_AppleMirror"));
    ui->label_title13->setText(trId("ID_mirror_VideoApp"));
    ui->label_title111->setText(trId("ID_Mirror_Computer"));
    ui->label_title112->setText(trId("ID_Mirror_Phone"));
    ui->label_text1->setText(trId("ID_PCMirror_Guide1"));
    ui->label_text2->setText(chooseDevice(m_hostName, "ID_Mirror_Input_Code"));
    ui->label_text3->setText(trId("ID_PhoneMirror_Guide1"));
    ui->label_text4->setText(chooseDevice(m_hostName, "ID_Mirror_Scan_Code"));
    ui->label_text5->setText(trId("ID_AppleMirror_Open_Mirror"));
    ui->label_text6->setText(chooseDevice(m_hostName));
    ui->label_text7->setText(trId("ID_VideoApp_Open_Mirror"));
    ui->label_text8->setText(chooseDevice(m_hostName));
    ui->label_text3_2->setText(trId("ID_Mirror_Support_Multi_Device"));
    ui->label_2->hide(); // the code page has the badge

    // False makes it the embedded variant, which hides the parts that this page shows itself and
    // carries the badge.
    m_mirrorCodePage = new MirrorCodePage(ui->widget_3, false);
    ui->widget_3->layout()->addWidget(m_mirrorCodePage);

    // These show names and a password as they are, so a "<" in them has to stay a character. The
    // steps above are rich text and escape the name instead.
    for (QLabel *name : {ui->currDeviceLabel, ui->hotPotNameLabel, ui->hotPotPasswordLabel})
        name->setTextFormat(Qt::PlainText);
    ui->currDeviceLabel->setText(m_hostName);
    ui->netIconLabel->setFixedSize(14, 14);
    showNetwork(ui->netIconLabel, ui->netInfoLabel, trId("ID_Mirror_Guide12"));
    // Without a hotspot to offer, both of these go, whatever setHotspotEnabled writes into the
    // labels later.
    ui->widget_7->setVisible(isHotspotOffered());
    ui->label_3->setVisible(isHotspotOffered());
}

PcMirrorSubPage::~PcMirrorSubPage() = default;

void PcMirrorSubPage::setMirrorCode(QString url, QString code)
{
    m_mirrorCodePage->setMirrorCode(url, code);
    m_downloadAppCodePage->setDownloadCode(url, code);
}

// Name and password are read at the moment the hotspot is reported as on. Switching it off changes
// nothing, so the last ones stay in the labels.
void PcMirrorSubPage::setHotspotEnabled(bool on)
{
    if (!on)
        return;
    ui->hotPotNameLabel->setText(hotspotName());
    ui->hotPotPasswordLabel->setText(hotspotPassword());
}

// Takes each measure from its design size and not from the current one, so repeated calls don't
// add up. The three helpers below do the scaling themselves: callers pass design sizes, and
// scaling one beforehand would apply the ratio twice.
void PcMirrorSubPage::setRatio(float ratio)
{
    const auto px = [ratio](float size) { return scaled(size, ratio); };
    // The widget must have a layout from the form, because it isn't checked here.
    const auto margins = [px](QWidget *widget, int left, int top, int right, int bottom) {
        widget->layout()->setContentsMargins(px(left), px(top), px(right), px(bottom));
    };
    // The extra text is joined straight to the end of the font sheet, so it has to be whole
    // declarations such as "font-weight: 600;". setStyleSheet replaces the earlier sheet, so
    // anything a label needs beyond the font has to be passed here each time.
    const auto font = [px](QLabel *label, const char *colour, int size, const char *more = "") {
        label->setStyleSheet(fontSheet(QString::fromLatin1(colour), px(size)) + QString::fromLatin1(more));
    };

    // Above: the network, the hotspot, this computer.
    margins(ui->topWidget, 82, 16, 16, 16);
    for (QWidget *row : {ui->widget_4, ui->widget_5, ui->widget_13})
        row->layout()->setSpacing(px(8));
    font(ui->currDeviceLabel, "#E2E2E2", 20);
    ui->netIconLabel->setFixedSize(px(18), px(18));
    ui->hotPotIconLabel->setFixedSize(px(18), px(18));
    ui->label_11->setMinimumWidth(px(200));
    for (QLabel *heading : {ui->label_11, ui->label_12}) {
        font(heading, "#E2E2E2", 18);
        heading->setWordWrap(true);
    }
    for (QLabel *caption : {ui->grayLabel1, ui->grayLabel2, ui->grayLabel3, ui->grayLabel4})
        font(caption, "#808080", 14);
    for (QLabel *value : {ui->netInfoLabel, ui->hotPotNameLabel, ui->hotPotPasswordLabel})
        font(value, "#D8D8D8", 14);

    // The cards.
    const QPointer<Model> model = Model::getInstance();
    // The condition covers both tests: a missing model or one that isn't of the tablet class gives
    // a bottom margin of 17, and only a tablet class gives 0.
    margins(ui->contentWidget, 0, 0, 0, model && model->isTabletClass() ? 0 : 17);
    for (QWidget *card : {ui->widget_pc, ui->widget_apple, ui->widget_tv}) {
        margins(card, 25, 17, 17, 17);
        // The radius is kept as a fraction where there is one: a ratio of 1.5 gives 24, and 1.1
        // about 17.6. Without a selector the sheet also reaches the widgets inside the card,
        // unless their own sheets say otherwise.
        card->setStyleSheet(
            QStringLiteral("border-radius: %1px;background: #292929;").arg(double(16 * ratio)));
    }
    // The first is widget_pc_left and not the card widget_pc, whose own spacing stays as the form
    // has it.
    for (QWidget *column : {ui->widget_pc_left, ui->widget_apple, ui->widget_tv})
        column->layout()->setSpacing(px(6));
    for (QWidget *header : {ui->widget_22, ui->widget_2, ui->widget_8}) {
        margins(header, 0, 0, 0, 15);
        header->layout()->setSpacing(px(4));
    }
    for (QLabel *icon : {ui->label_icon1, ui->label_icon2, ui->label_icon3})
        icon->setFixedSize(px(48), px(48));
    for (QLabel *title : {ui->label_title11, ui->label_title12, ui->label_title13})
        font(title, "#E6E6E6", 26, "font-weight: 600;");
    for (QLabel *icon : {ui->label_icon11, ui->label_icon12})
        icon->setFixedSize(px(32), px(32));
    for (QLabel *title : {ui->label_title111, ui->label_title112})
        font(title, "#E2E2E2", 18, "font-weight: 600;");

    // The steps.
    for (QLabel *number : {ui->label_num1, ui->label_num2, ui->label_num3, ui->label_num4, ui->label_num5,
             ui->label_num6, ui->label_num7, ui->label_num8}) {
        // The label has a fixed square size, so the picture set as its image in the next line
        // stays behind the number at every ratio.
        number->setFixedSize(px(18), px(18));
        font(number, "#C3C3C3", 12, "image: url(:/mirror/numberBk.svg);");
    }
    // This one gets only the size, without the font and the picture of the numbers above.
    ui->label_num3_2->setFixedSize(px(18), px(18));
    for (QLabel *text : {ui->label_text1, ui->label_text2, ui->label_text3, ui->label_text4, ui->label_text5,
             ui->label_text6, ui->label_text7, ui->label_text8, ui->label_text3_2})
        font(text, "#a5a5a5", 14);
    for (QWidget *step : {ui->widget_12, ui->widget_15, ui->widget_20, ui->widget_21, ui->widget_11,
             ui->widget_14, ui->widget_18, ui->widget_19}) {
        step->layout()->setSpacing(px(11));
        margins(step, 5, 0, 0, 0);
    }

    // The cards' margins already give the room around the code, so the page's own layout adds
    // none.
    m_mirrorCodePage->layout()->setContentsMargins(0, 0, 0, 0);
    m_mirrorCodePage->setRatio(ratio);
    m_downloadAppCodePage->setRatio(ratio);
}

// Only logs the size of the widget two levels up. Scaling isn't started here: PcMirrorGuidePage
// works out the ratio when it is resized itself.
void PcMirrorSubPage::resizeEvent(QResizeEvent *event)
{
    const QWidget *owner = parentWidget() ? parentWidget()->parentWidget() : nullptr;
    if (owner)
        qInfo() << owner->width() << owner->height();
    QWidget::resizeEvent(event);
}
