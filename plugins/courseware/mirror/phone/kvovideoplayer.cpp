/*
 * Scales each picture to the room there is and puts it into a label, which is also the source
 * widget of the capture for the class. setImage switches the stack between the picture and the
 * guide, and it starts the capture with a picture that comes while the widget is visible. The
 * unscaled picture is kept, so that each resize scales from full quality. The capture stops a
 * moment after a null picture, or at once when the program hides the widget.
 */
#include "kvovideoplayer.h"

#include <KvoWidgets/screensharecapture.h>
#include <LinkEngine/model.h>

#include <QHideEvent>
#include <QScrollBar>
#include <QStackedLayout>
#include <QTimer>

namespace {

constexpr ushort PhoneShare = 3; // as ScreenMirrorRecWidget asks for it
constexpr int WidgetSource = 2;
constexpr int UnchangedIntervalMs = 200;
constexpr int LastPictureMs = 1000; // until it has gone out

// side: across the bar, length: along it.
QString scrollBarSheet(const char *direction, const char *side, const char *length)
{
    return QStringLiteral("QScrollBar{ background:transparent; %2: 6px; }"
                          "QScrollBar::handle:%1{ background: #64676f; border-radius: 2px; min-%3: 40px;}"
                          "QScrollBar::handle:%1:hover{ background: #64676f; }"
                          "QScrollBar::sub-line:%1, QScrollBar::add-line:%1{ background: transparent; }"
                          "QScrollBar::add-page:%1, QScrollBar::sub-page:%1{ background: transparent; }")
        .arg(QLatin1String(direction), QLatin1String(side), QLatin1String(length));
}

} // namespace

KvoVideoPlayer::KvoVideoPlayer(QWidget *parent)
    : QWidget(parent)
    , m_pages(new QStackedLayout(this))
    , m_scrollArea(this)
    , m_label(&m_scrollArea)
{
    m_pages->addWidget(&m_scrollArea);
    m_scrollArea.setWidget(&m_label);
    m_label.setScaledContents(true);

    m_scrollArea.verticalScrollBar()->setStyleSheet(scrollBarSheet("vertical", "width", "height"));
    m_scrollArea.horizontalScrollBar()->setStyleSheet(scrollBarSheet("horizontal", "height", "width"));
    m_scrollArea.setStyleSheet(QStringLiteral("QScrollArea{background-color: black; border: none;}"));
    m_scrollArea.setContentsMargins(0, 0, 0, 0);
    m_scrollArea.setAlignment(Qt::AlignCenter);
    m_scrollArea.setAutoFillBackground(true);
    m_scrollArea.setPalette(QPalette(Qt::black));

    ScreenShareCaptureParams params;
    if (const auto model = Model::getInstance()) {
        params.classroomId = model->getClassroomId();
        params.clientId = model->getClientID();
    }
    params.userId = Model::getLocalUserId();
    params.shareType = PhoneShare;
    params.sourceKind = WidgetSource;
    params.sourceWidget = &m_label;
    m_capture = std::make_shared<ScreenShareCapture>(params, nullptr);
    m_capture->setUnchangedCapInterval(UnchangedIntervalMs);
}

void KvoVideoPlayer::setImage(const QImage &image)
{
    // A deep copy, so that the pixels no longer depend on the caller's buffer.
    m_image = image.copy();
    if (m_image.isNull()) {
        if (m_guideWidget)
            m_pages->setCurrentWidget(m_guideWidget);
        // A member who has lost the authority meanwhile can't tell the class that it is over.
        m_capture->clear();
        // A picture that comes within this second makes m_image non-null again, and the capture
        // goes on without a break. With this as context, the timer does nothing once the widget is
        // gone.
        QTimer::singleShot(LastPictureMs, this, [this] {
            if (m_image.isNull())
                m_capture->stop();
        });
        return;
    }
    fitPicture();
    m_pages->setCurrentWidget(&m_scrollArea);
    // Showing the widget again doesn't start the capture by itself; the next picture does.
    if (isVisible() && !m_capture->isStarted())
        m_capture->start();
}

void KvoVideoPlayer::fitPicture()
{
    // Scaled in device pixels, laid out in logical ones. In 400 by 300 at a ratio of 1.5, a
    // picture of 1080 by 1920 gets 600 by 450 to fit into and becomes 253 by 450; the label is
    // then 169 by 300.
    const double ratio = devicePixelRatioF();
    QPixmap picture
        = QPixmap::fromImage(m_image.scaled(size() * ratio, Qt::KeepAspectRatio, Qt::SmoothTransformation));
    picture.setDevicePixelRatio(ratio);
    m_label.resize((QSizeF(picture.size()) / ratio).toSize());
    m_label.setPixmap(picture);
}

void KvoVideoPlayer::setGuideWidget(QWidget *widget)
{
    m_guideWidget = widget;
    widget->show();
    m_pages->addWidget(widget);
    m_pages->setCurrentWidget(widget);
}

void KvoVideoPlayer::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    if (m_image.isNull())
        m_label.resize(size());
    else
        fitPicture();
}

void KvoVideoPlayer::hideEvent(QHideEvent *event)
{
    QWidget::hideEvent(event);
    if (!event->spontaneous()) // else the program is minimised, and others go on watching
        m_capture->stop();
}
