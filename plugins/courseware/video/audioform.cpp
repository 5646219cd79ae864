/*
 * Plays a sound from an address behind a still picture and adds a speed box and a repeat button to
 * the control bar that the base class provides. setUrl hands the address to the player and starts
 * it at once. One label carries both the picture and the error text: showError writes the text
 * over the picture, and showState wipes it as soon as the state is playing.
 */
#include "audioform.h"

#include "common/textid.h"
#include "mediacontrols.h"

#include <QComboBox>
#include <QHBoxLayout>
#include <QLabel>
#include <QStyledItemDelegate>
#include <QToolButton>

AudioForm::AudioForm(QWidget *parent)
    : MediaFormBase(QStringLiteral("audio"), parent)
    , m_picture(new QLabel(this))
{
    m_picture->setObjectName(QStringLiteral("label"));
    m_picture->setAlignment(Qt::AlignHCenter | Qt::AlignBottom);
    m_picture->setWordWrap(true);
    m_picture->setStyleSheet(QStringLiteral(
        "color: white; padding: 12px;"
        "background: #232323 url(:/MediaWidget/images/MediaWidget/AudioFreq-new.svg) repeat-x left center;"));
    setOutput(m_picture);

    QToolButton *repeatButton = m_controls->repeatButton();
    // The speed box goes in first, so that index 4 then puts the repeat button directly after it.
    m_barLayout->insertWidget(3, makeSpeedBox());
    m_barLayout->insertWidget(4, repeatButton);
    repeatButton->show();
    connect(
        repeatButton, &QToolButton::toggled, m_player, [this](bool on) { m_player->setRepeat(on ? -1 : 0); });
}

QWidget *AudioForm::makeSpeedBox()
{
    auto *box = new QComboBox(this);
    box->setObjectName(QStringLiteral("comboBox_speed"));
    box->setItemDelegate(new QStyledItemDelegate(box)); // follows the style sheet
    box->setFixedWidth(60);
    box->setStyleSheet(QStringLiteral(
        "QComboBox {border: none; padding-left: 8px; color: #7C7C7C; background: white; font-size: 14px;}"
        "QComboBox::drop-down {border: none; width: 0px;}"
        "QAbstractItemView {border: 1px solid #E8E8E8; background: white; outline: none;}"
        "QAbstractItemView::item {height: 30px; color: #202020;}"
        "QAbstractItemView::item:selected {background: #ECECEC;}"));
    // The number travels as item data, so the handler below never has to parse the "x": the entry
    // "x0.75" carries 0.75.
    for (const char *speed : {"0.5", "0.75", "1.0", "1.25", "1.5"})
        box->addItem(QLatin1Char('x') + QLatin1String(speed), QByteArray(speed).toFloat());
    // Adding the first entry has made x0.5 current. The start value is chosen before the
    // connection below, so building the box sends no speed to the player.
    box->setCurrentText(QStringLiteral("x1.0"));
    connect(box, qOverload<int>(&QComboBox::currentIndexChanged), m_player,
        [this, box] { m_player->setAudioPlaySpeed(box->currentData().toFloat()); });
    return box;
}

void AudioForm::setUrl(const QString &url)
{
    m_player->setFile(url);
    m_player->play();
}

void AudioForm::showState(emPlayState state)
{
    if (state == PlayPlaying)
        m_picture->clear();
}

void AudioForm::showError()
{
    m_picture->setText(trId("ID_microlectureform_ErrorTryReOpen"));
}

QWidget *AudioForm::outputWidget() const
{
    return m_picture;
}
