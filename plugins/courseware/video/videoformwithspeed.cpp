/*
 * Puts a speed button into the control bar of a video and a list of seven speeds beside it in a
 * popup. The constructor builds and wires everything. A click on the button toggles the popup; a
 * click on an entry sets the button's text and the player's speed, then closes the popup. Each
 * entry carries its speed as a number, so its text serves display only.
 */
#include "videoformwithspeed.h"

#include "common/textid.h"
#include "hoverpopup.h"
#include "mediacontrols.h"
#include "qvolumetoolbutton.h"

#include <KvoUtils/kvoutils.h>

#include <QHBoxLayout>
#include <QListWidget>
#include <QToolButton>

namespace {

constexpr QSize ListSize(88, 220);

QString speedText(float speed)
{
    // A whole number comes without a point and gets one: 3 becomes "3.0X", while 1.25 becomes
    // "1.25X".
    const QString number = QString::number(double(speed));
    return number + (number.contains(QLatin1Char('.')) ? QStringLiteral("X") : QStringLiteral(".0X"));
}

// The button says what it is for until a speed is chosen.
QString normalText()
{
    return KvoUtils::isChineseLan() ? trId("ID_videoplayback_DoubleSpeed") : speedText(1);
}

} // namespace

VideoFormWithSpeed::VideoFormWithSpeed(QWidget *parent)
    : VideoForm(parent)
{
    m_bar->setProperty("clsName", QStringLiteral("rectangle"));
    m_controls->playButton()->setCursor(Qt::PointingHandCursor);
    m_controls->volumeButton()->setCursor(Qt::PointingHandCursor);

    auto *button = new QToolButton(m_bar);
    button->setObjectName(QStringLiteral("speedBtn"));
    button->setText(normalText());
    button->setCheckable(true);
    button->setCursor(Qt::PointingHandCursor);
    button->setStyleSheet(QStringLiteral("font-size: 14px; color: #555A66;"));
    // Counted from 0, so the button's place depends on the three items that the base class has put
    // before it.
    m_barLayout->insertWidget(3, button);

    auto *speeds = new QListWidget(this);
    speeds->setWindowFlags(Qt::Tool | Qt::FramelessWindowHint);
    speeds->setObjectName(QStringLiteral("videoSpeedSelectWidget"));
    speeds->setFixedSize(ListSize);
    speeds->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    speeds->viewport()->setCursor(Qt::PointingHandCursor);
    speeds->setStyleSheet(QStringLiteral(
        "QListWidget {background: white; border: 1px solid #E8E8E8; padding: 4px 0; outline: none;}"
        "QListWidget::item {height: 30px; color: #202020;}"
        "QListWidget::item:hover {background: #ECECEC;}"
        "QListWidget::item:selected {color: #009265; background: white;}"));
    // Binary floats hold these seven values exactly, so comparing with 1 is reliable here and in
    // the click handler.
    for (const float speed : {3.0F, 2.0F, 1.5F, 1.25F, 1.0F, 0.75F, 0.5F}) {
        auto *item = new QListWidgetItem(speedText(speed), speeds);
        item->setTextAlignment(Qt::AlignCenter);
        item->setData(Qt::UserRole, speed);
        if (speed == 1)
            speeds->setCurrentItem(item);
    }

    // Centres the list on the button and leaves a gap of 8 above it: a button 60 wide gives (60 -
    // 88) / 2 = -14 across and -220 - 8 = -228 down. The width is taken once, with the opening
    // text.
    auto *popup = new HoverPopup(
        button, speeds, {(button->sizeHint().width() - ListSize.width()) / 2, -ListSize.height() - 8}, this);
    connect(button, &QToolButton::clicked, popup, &HoverPopup::toggle);
    connect(speeds, &QListWidget::itemClicked, this, [this, button, popup](const QListWidgetItem *item) {
        const float speed = item->data(Qt::UserRole).toFloat();
        button->setText(speed == 1 ? normalText() : speedText(speed));
        m_player->setAudioPlaySpeed(speed);
        popup->close();
    });
}
