/*
 * Lays a dark sheet with a hint over its parent, at most until a mouse button is released on it.
 * Whether a guide is due depends on a touch screen and a stored flag for each type, which that
 * release sets. An event filter on the parent keeps the sheet at the parent's size, less the
 * margins the caller leaves free.
 */
#include "kvogestureguidewidget.h"

#include <KvoBase/kvosettings.h>

#include <QEvent>
#include <QLabel>
#include <QPainter>
#include <QTouchDevice>
#include <QVBoxLayout>

namespace {

QString settingOf(int type)
{
    // The number is part of the stored key, as in "GestureGuide/Seen4", so a type given another
    // number would lose its seen state.
    return QStringLiteral("GestureGuide/Seen%1").arg(type);
}

bool hasTouchScreen()
{
    const auto devices = QTouchDevice::devices();
    // Touch pads are listed as touch devices too, so the type has to be checked.
    return std::any_of(devices.begin(), devices.end(),
        [](const QTouchDevice *device) { return device->type() == QTouchDevice::TouchScreen; });
}

QString textOf(int type)
{
    switch (type) {
    case KvoGestureGuideWidget::Audio:
    case KvoGestureGuideWidget::Video:
        return qtTrId("ID_GestureGuide_Media");
    case KvoGestureGuideWidget::Document:
    case KvoGestureGuideWidget::Slides:
        return qtTrId("ID_GestureGuide_Pages");
    case KvoGestureGuideWidget::Extended:
        return qtTrId("ID_GestureGuide_Extended");
    default:
        return qtTrId("ID_GestureGuide_Zoom");
    }
}

} // namespace

KvoGestureGuideWidget::KvoGestureGuideWidget(int type, QWidget *parent)
    : QWidget(parent)
    , m_type(type)
{
    auto *text = new QLabel(textOf(type));
    auto *close = new QLabel(qtTrId("ID_GestureGuide_Close"));
    for (QLabel *label : {text, close}) {
        label->setAlignment(Qt::AlignCenter);
        label->setWordWrap(true);
    }
    text->setStyleSheet(QStringLiteral("color: white; font-size: 16px;"));
    close->setStyleSheet(QStringLiteral("color: #B0B0B0; font-size: 12px;"));

    auto *layout = new QVBoxLayout(this);
    layout->setSpacing(12);
    layout->addStretch();
    layout->addWidget(text);
    layout->addWidget(close);
    layout->addStretch();
    // The parent must not be null: its size is followed from here on.
    parent->installEventFilter(this);
    updateGeometry(parent->size());
}

bool KvoGestureGuideWidget::needShow(int type)
{
    return hasTouchScreen() && !KvoSettings::instance()->getSetting(settingOf(type), false).toBool();
}

KvoGestureGuideWidget *KvoGestureGuideWidget::createIfNeedShow(int type, QWidget *parent)
{
    return needShow(type) ? new KvoGestureGuideWidget(type, parent) : nullptr;
}

void KvoGestureGuideWidget::setShrinkedMargin(const QMargins &margin)
{
    m_margin = margin;
    updateGeometry(parentWidget()->size());
}

void KvoGestureGuideWidget::setBottomHeight(int height)
{
    m_bottomHeight = height;
    updateGeometry(parentWidget()->size());
}

void KvoGestureGuideWidget::updateGeometry(const QSize &parentSize)
{
    // In a parent of 800 x 600, margins of 10 and a bottom height of 50 leave 780 x 530 at (10,
    // 10).
    setGeometry(QRect(QPoint(), parentSize).marginsRemoved(m_margin).adjusted(0, 0, 0, -m_bottomHeight));
}

bool KvoGestureGuideWidget::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::Resize)
        updateGeometry(parentWidget()->size());
    return QWidget::eventFilter(watched, event);
}

void KvoGestureGuideWidget::paintEvent(QPaintEvent *)
{
    QPainter(this).fillRect(rect(), QColor(0, 0, 0, 190));
}

void KvoGestureGuideWidget::mouseReleaseEvent(QMouseEvent *)
{
    // Stored only here, so a guide that goes away with its parent, unpressed, is due again next
    // time.
    KvoSettings::instance()->setSetting(settingOf(m_type), true, true);
    hide();
    // Deferred, as the object is still handling its own event. Pointers from createIfNeedShow()
    // are invalid afterwards.
    deleteLater();
}
