/*
 * Three independent widgets for the stages of a QR code: a spinner, the code itself, and a failure
 * text with a button. They don't switch between each other; whoever owns them starts the spinner,
 * hands over the code and reacts to the signals for a click on the code or on the button.
 */
#include "kvoqrcodestates.h"

#include <KvoBasicWidgets/loadingspinnerwidget.h>

#include <QLabel>
#include <QMouseEvent>
#include <QPushButton>
#include <QVBoxLayout>

KvoQRcodeGenerating::KvoQRcodeGenerating(QWidget *parent)
    : QWidget(parent)
    , m_spinner(new LoadingSpinnerWidget(this, true, false))
{
    m_spinner->setInnerRadius(6);
    m_spinner->setLineLength(8);
    m_spinner->setLineWidth(3);
}

void KvoQRcodeGenerating::start()
{
    m_spinner->start();
}

void KvoQRcodeGenerating::stop()
{
    m_spinner->stop();
}

KvoQRcodeSucessWidget::KvoQRcodeSucessWidget(QWidget *parent)
    : QWidget(parent)
    , m_code(new QLabel(this))
{
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_code);
    m_code->setAlignment(Qt::AlignCenter);
}

void KvoQRcodeSucessWidget::setQrCodeixmap(const QPixmap &code, int margin)
{
    const qreal ratio = devicePixelRatioF();
    // Scaled in device pixels, then marked with the ratio, so that the code stays sharp. At 200 x
    // 200, margin 20 and ratio 1.5, a square code becomes 270 pixels wide and takes up 180, which
    // leaves 10 on each side. It isn't scaled again when the widget is resized later.
    QPixmap scaled = code.scaled((maximumSize().boundedTo(size()) - QSize(margin, margin)) * ratio,
        Qt::KeepAspectRatio, Qt::FastTransformation);
    scaled.setDevicePixelRatio(ratio);
    m_code->setPixmap(scaled);
}

void KvoQRcodeSucessWidget::mouseReleaseEvent(QMouseEvent *event)
{
    // A press that is dragged off the widget before the release doesn't count as a click.
    if (rect().contains(event->pos()))
        emit enlargeQRCodeClicked();
}

KvoQRcodeGeneratError::KvoQRcodeGeneratError(QWidget *parent)
    : QWidget(parent)
{
    auto *text = new QLabel(qtTrId("ID_QRC_Failed"), this);
    text->setAlignment(Qt::AlignCenter);
    text->setWordWrap(true);
    text->setStyleSheet(QStringLiteral("color: #9AA3B2; font-size: 12px;"));
    auto *refresh = new QPushButton(qtTrId("ID_QRC_Refresh"), this);
    refresh->setObjectName(QStringLiteral("refreshBtn"));
    refresh->setStyleSheet(
        QStringLiteral("QPushButton {height: 24px; border: none; border-radius: 4px; padding: 0 10px;"
                       " color: #FFFFFF; background: #393939; font-size: 12px;}"
                       "QPushButton:hover {background: #4B4B4B;}"));
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addStretch();
    layout->addWidget(text);
    layout->addWidget(refresh, 0, Qt::AlignHCenter);
    layout->addStretch();
    connect(refresh, &QPushButton::clicked, this, &KvoQRcodeGeneratError::refreshBtnClicked);
}
