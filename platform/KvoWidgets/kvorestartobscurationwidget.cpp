/*
 * Lays a half-transparent black sheet with two buttons over the parent widget. An event filter on
 * the parent keeps the sheet as large as the parent, and the buttons merely emit restart() or
 * closeWidget(): the sheet doesn't hide itself. It starts with the small buttons, and
 * updateButtonSize() must be called when the full-screen state changes.
 */
#include "kvorestartobscurationwidget.h"

#include <QEvent>
#include <QHBoxLayout>
#include <QPainter>
#include <QPushButton>

namespace {

const QString ButtonStyle = QStringLiteral("QPushButton { color: white; background: %1; border: none; "
                                           "border-radius: %2px; font-size: %3px; }"
                                           "QPushButton:hover { background: %4; }");

} // namespace

KvoRestartObscurationWidget::KvoRestartObscurationWidget(QWidget *parent)
    : QWidget(parent)
    , m_restart(new QPushButton(qtTrId("ID_RestartObscuration_Restart")))
    , m_close(new QPushButton(qtTrId("ID_RestartObscuration_Close")))
{
    m_restart->setObjectName(QStringLiteral("restartButton"));
    m_close->setObjectName(QStringLiteral("closeButton"));
    auto *layout = new QHBoxLayout(this);
    layout->setSpacing(24);
    layout->addStretch();
    layout->addWidget(m_restart);
    layout->addWidget(m_close);
    layout->addStretch();
    for (QPushButton *button : {m_restart, m_close})
        button->setFocusPolicy(Qt::NoFocus);
    updateButtonSize(false);

    connect(m_restart, &QPushButton::clicked, this, &KvoRestartObscurationWidget::restart);
    connect(m_close, &QPushButton::clicked, this, &KvoRestartObscurationWidget::closeWidget);
    // The parent must not be null. Its later sizes come through the filter, but the present one
    // has to be taken over here.
    parent->installEventFilter(this);
    resize(parent->size());
}

void KvoRestartObscurationWidget::updateButtonSize(bool fullScreen)
{
    const QSize size = fullScreen ? QSize(160, 56) : QSize(96, 36);
    const int fontSize = fullScreen ? 20 : 14;
    const auto style = [&](const char *color, const char *hovered) {
        // Each arg() fills the lowest marker left, so the order has to be colour, radius, font
        // size, hover colour. Half the height as radius gives round ends: 18 for 36 pixels, 28 for
        // 56.
        return ButtonStyle.arg(QLatin1String(color))
            .arg(size.height() / 2)
            .arg(fontSize)
            .arg(QLatin1String(hovered));
    };
    m_restart->setFixedSize(size);
    m_restart->setStyleSheet(style("#009265", "#00A873"));
    m_close->setFixedSize(size);
    m_close->setStyleSheet(style("#5A5A5A", "#6D6D6D"));
}

bool KvoRestartObscurationWidget::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::Resize)
        resize(parentWidget()->size());
    // The base class returns false, so the parent still handles its own events.
    return QWidget::eventFilter(watched, event);
}

void KvoRestartObscurationWidget::paintEvent(QPaintEvent *)
{
    QPainter(this).fillRect(rect(), QColor(0, 0, 0, 128));
}
