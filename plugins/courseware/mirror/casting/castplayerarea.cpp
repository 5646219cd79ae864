/*
 * Shows the pictures of a casting device in a centred renderer widget that keeps their
 * proportions, with a guide page in it while nothing plays. changePlayerSize() derives the
 * widget's size and the scale for input from m_imageSize, so it has to run after each change of
 * that. A size told for the device wins over the size of its pictures. Input goes out through
 * input() while no drawing tool is chosen; with one, a press on the picture emits writingRefused()
 * instead.
 */
#include "castplayerarea.h"

#include "common/textid.h"
#include "desktopshareplayer.h"
#include "mirror/guides/pcmirrorsubpage.h"

#include <KvoPainter/boardtools.h>
#include <KvoWidgets/pcmirroreventsender.h>
#include <LinkEngine/renderbase.h>

#include <QEvent>
#include <QPainter>
#include <QVBoxLayout>

namespace {

constexpr QSize IdleSize(2560, 1440); // any of these proportions
constexpr QSizeF GuidedWindow(1104, 601); // in which the guide page has its full size
constexpr int TitleHeight = 48;

} // namespace

// m_renderWidget is the same object as m_render, seen as a widget, so the renderer has to be a
// QWidget, and m_render has to stay declared before it.
CastPlayerArea::CastPlayerArea(QWidget *parent)
    : QWidget(parent)
    , m_render(createRenderer())
    , m_renderWidget(dynamic_cast<QWidget *>(m_render))
    , m_guidePage(new PcMirrorSubPage(this))
    , m_eventSender(new pcmirror::PcMirrorEventSender(this, 0, 0))
    , m_imageSize(IdleSize)
{
    setObjectName(QStringLiteral("playerParent"));
    setAttribute(Qt::WA_StyledBackground);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    m_renderWidget->setParent(this);
    m_renderWidget->setFocusPolicy(Qt::StrongFocus);
    auto *middle = new QVBoxLayout(m_renderWidget);
    middle->setContentsMargins(0, 0, 0, 0);
    middle->addWidget(m_guidePage);
    middle->setAlignment(Qt::AlignCenter);
    m_renderWidget->installEventFilter(m_eventSender);
    connect(
        m_eventSender, &pcmirror::PcMirrorEventSender::sendCtrlData, this, [this](const QByteArray &data) {
            // A user with a drawing tool means to write, which doesn't go here, and not to press.
            if (BoardTools::instance()->currentTool().mode == Board::Neutral)
                emit input(data);
        });
    // Qt calls the filter installed last first, so this one sees a press before the event sender
    // does, and passes it on.
    m_renderWidget->installEventFilter(this);
    setPlaying(false);
}

bool CastPlayerArea::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::MouseButtonPress && m_guidePage->isHidden()
        && BoardTools::instance()->currentTool().mode != Board::Neutral)
        emit writingRefused();
    return QWidget::eventFilter(watched, event);
}

void CastPlayerArea::setPlaying(bool playing)
{
    setStyleSheet(QStringLiteral("QWidget#playerParent{background:%1;}")
                      .arg(playing ? QStringLiteral("#000000") : QStringLiteral("#212121")));
    m_guidePage->setVisible(!playing);
    if (playing)
        return;
    m_imageSize = IdleSize;
    changePlayerSize();
    m_render->drawImage(QImage());
    m_guidePage->raise();
}

void CastPlayerArea::fit(const QSize &window)
{
    changePlayerSize();
    // The tighter side decides: a window of 1104 by 649 gives 1, one of 552 by 649 gives 0.5.
    m_guidePage->setRatio(float(qMin(
        window.width() / GuidedWindow.width(), (window.height() - TitleHeight) / GuidedWindow.height())));
}

void CastPlayerArea::changePlayerSize()
{
    // An area without width or height would mean a division by zero below.
    if (size().isEmpty())
        return;
    // The larger quotient makes both sides fit: 2560 by 1440 in an area of 1280 by 800 gives 2
    // (not 1.8), so the widget becomes 1280 by 720 and is moved 40 down.
    const double scale = qMax(double(m_imageSize.width()) / width(), double(m_imageSize.height()) / height());
    const QSize fitting(int(m_imageSize.width() / scale), int(m_imageSize.height() / scale));
    m_renderWidget->setFixedSize(fitting);
    m_renderWidget->move((width() - fitting.width()) / 2, (height() - fitting.height()) / 2);
    m_eventSender->setTransform(scale, scale);
}

// --- The device

void CastPlayerArea::setDevice(const QString &uuid)
{
    m_device = uuid;
    if (m_senderSizes.contains(uuid)) {
        m_imageSize = m_senderSizes.value(uuid);
        changePlayerSize();
    }
}

void CastPlayerArea::setDeviceScreen(const QString &uuid, const QSize &size)
{
    // Kept for devices that aren't shown as well, so that setDevice() has the size at once.
    m_senderSizes.insert(uuid, size);
    if (uuid == m_device)
        setDevice(uuid);
}

void CastPlayerArea::onImageReady(const QImage &image)
{
    // A null image must not set the size: its 0 by 0 would give a scale of 0, by which
    // changePlayerSize() divides.
    if (!m_senderSizes.contains(m_device) && image.size() != m_imageSize && !image.isNull()) {
        m_imageSize = image.size();
        changePlayerSize();
    }
    m_render->drawImage(image);
}

void CastPlayerArea::forgetSize()
{
    m_imageSize = IdleSize;
    changePlayerSize();
}

void CastPlayerArea::showWaiting()
{
    if (m_renderWidget->size().isEmpty())
        return;
    QImage picture(m_renderWidget->size(), QImage::Format_RGB32);
    picture.fill(Qt::black);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::TextAntialiasing);
    painter.setFont(font());
    painter.setPen(QColor(180, 180, 180));
    painter.drawText(picture.rect(), Qt::AlignCenter, trId("ID_Mirror_Waiting"));
    painter.end();
    // Drawn past onImageReady(), which could take the size of this picture for the device's.
    m_render->drawImage(picture);
}
