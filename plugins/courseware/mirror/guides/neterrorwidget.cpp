/*
 * Centres an icon and a wrapped text between two stretches, on a transparent ground. The icon's
 * width is copied from the widget and not kept up by a resize handler, so the owner calls setRatio
 * after each change of size, as MirrorCodePage does.
 */
#include "neterrorwidget.h"

#include "common/textid.h"
#include "guideparts.h"

#include <QLabel>
#include <QVBoxLayout>

NetErrorWidget::NetErrorWidget(float ratio, QWidget *parent)
    : QWidget(parent)
    , m_iconLabel(new QLabel(this))
    , m_textLabel(new QLabel(trId("ID_Network_Abnormal"), this))
{
    setStyleSheet(QStringLiteral("QWidget{background:transparent;}"));
    m_iconLabel->setStyleSheet(
        QStringLiteral("QLabel{border:none; padding:0px;image: url(:/mirror/note.svg) no-repeat center;}"));
    m_textLabel->setAlignment(Qt::AlignCenter);
    m_textLabel->setWordWrap(true);

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(scaled(12, ratio));
    layout->addStretch();
    layout->addWidget(m_iconLabel);
    layout->addWidget(m_textLabel);
    layout->addStretch();
    setRatio(ratio);
}

void NetErrorWidget::setRatio(float ratio)
{
    // The icon label spans the full width, which lets the sheet's centring put the picture in the
    // middle.
    m_iconLabel->setFixedSize(width(), scaled(24, ratio));
    m_textLabel->setStyleSheet(
        QStringLiteral("QLabel{%1}").arg(fontSheet(QStringLiteral("#2b2b2b"), scaled(14, ratio))));
}
