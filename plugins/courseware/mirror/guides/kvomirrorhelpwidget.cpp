/*
 * Shows three tagged lines of help under a title, on a dark rounded card that pops up. The texts
 * come from the form; setRatio gives fonts, margins and tags their size and has to be called again
 * whenever the scale changes.
 */
#include "kvomirrorhelpwidget.h"

#include "guideparts.h"
#include "ui_kvomirrorhelpwidget.h"

#include <QPainter>

KvoMirrorHelpWidget::KvoMirrorHelpWidget(QWidget *parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::KvoMirrorHelpWidget>())
{
    ui->setupUi(this);
    makePopup(this);
}

KvoMirrorHelpWidget::~KvoMirrorHelpWidget() = default;

void KvoMirrorHelpWidget::setRatio(float ratio)
{
    // Keeps the fraction of the font size, unlike scaled(), which cuts it off for the margins and
    // the tags.
    const auto font = [ratio](float pixels) {
        return QStringLiteral("color:#E6E6E6;font-size: %1px;line-height:normal;")
            .arg(double(pixels * ratio));
    };
    const int margin = scaled(24, ratio);
    layout()->setContentsMargins(margin, margin, margin, margin);
    ui->label_title->setStyleSheet(font(20));
    for (QLabel *text : {ui->label_1, ui->label_2, ui->label_3})
        text->setStyleSheet(font(14));
    for (QLabel *tag : {ui->label_tag1, ui->label_tag2, ui->label_tag3}) {
        tag->setFixedSize(scaled(18, ratio), scaled(18, ratio));
        tag->setStyleSheet(QStringLiteral("background-color: transparent;"));
    }
}

void KvoMirrorHelpWidget::paintEvent(QPaintEvent *)
{
    // The window itself is translucent, so this rounded shape is all of its background; pen and
    // brush have the same colour so that no outline shows.
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QColor(0x32, 0x32, 0x32));
    painter.setBrush(QColor(0x32, 0x32, 0x32));
    painter.drawRoundedRect(rect(), 12, 12);
}
