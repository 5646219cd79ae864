/*
 * Plays the live screen of one member together with his sound. A timer keeps asking a monitor for
 * pictures, and what the monitor delivers, images or raw frames, goes to a renderer that a setting
 * selects. The uid decides what is seen: while it is 0 the renderer's widget is hidden and the
 * waiting picture is painted in its place. startPlay has to create the monitor before the timer
 * may run.
 */
#include "desktopshareplayer.h"

#include "livescreen/qtdesktopshareplayer.h"
#include "waitingpicture.h"

#include <KvoBase/kvosettings.h>
#include <KvoBasicWidgets/loadingspinnerwidget.h>
#include <KvoCamera/audioplayer.h>
#include <KvoCamera/kvoframedata.h>
#include <KvoCamera/kvolivescreenmonitor.h>
#include <LinkEngine/openglrender.h>

#include <QPainter>
#include <QVBoxLayout>

namespace {

// About 15 requests per second.
constexpr int BetweenPicturesMs = 66;
constexpr int SpinnerSize = 60;

} // namespace

RenderBase *createRenderer()
{
    // Read at each call, so a changed setting counts for renderers made later. A missing setting
    // gives 0 and with it the Qt renderer.
    const QVariant setting
        = KvoSettings::instance()->getSetting(QStringLiteral("OpenGLRenderEnabled"), QVariant(0));
    RenderBase *renderer = nullptr;
    if (setting.toInt() == 1)
        renderer = new OpenGLRender;
    else
        renderer = new QtDesktopSharePlayer;
    renderer->setKeepRatioVisible(true);
    renderer->setFillColor(Qt::black);
    return renderer;
}

// m_renderer and m_rendererWidget are one object seen through two types. The cast needs m_renderer
// to be set already, which the order of the members in the class ensures.
DesktopSharePlayer::DesktopSharePlayer(uchar shareType, QWidget *parent)
    : QWidget(parent)
    , m_shareType(shareType)
    , m_renderer(createRenderer())
    , m_rendererWidget(dynamic_cast<QWidget *>(m_renderer))
    , m_audioPlayer(CreateAudioPlayer(
          MemberAudioPlayer, QStringLiteral("DesktopSharePlayer"), 1.0f, nullptr, 0, false, false))
{
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    // The layout makes the widget a child of this one, which then deletes it; m_renderer needs no
    // delete of its own.
    layout->addWidget(m_rendererWidget);
    m_rendererWidget->hide();

    m_spinner = new LoadingSpinnerWidget(this, false, true);
    m_spinner->setFixedSize(SpinnerSize, SpinnerSize);
    auto *middle = new QVBoxLayout(m_rendererWidget);
    middle->addWidget(m_spinner);
    middle->setAlignment(Qt::AlignCenter);
    m_spinner->hide();

    m_requestTimer.setInterval(BetweenPicturesMs);
    // There is no monitor until startPlay, so the timer must not be started elsewhere before that.
    connect(&m_requestTimer, &QTimer::timeout, this, [this] { m_monitor->requestOneImage(); });
}

DesktopSharePlayer::~DesktopSharePlayer()
{
    DeleleAudioPlayer(m_audioPlayer);
}

void DesktopSharePlayer::startPlay(quint64 uid)
{
    // Comes before the comparison below, as the widget may be hidden.
    m_rendererWidget->show();
    // A repeated status for the same member must not restart picture and sound. After stopPlay the
    // uid is 0, so the same member is then set up anew, with the share type that holds by then.
    if (uid == m_uid)
        return;
    m_uid = uid;
    m_audioPlayer->stop();
    m_audioPlayer->setUserId(uid);
    m_audioPlayer->start(QString(), 0, 0);

    // A null image takes away what the previous member showed.
    m_renderer->drawImage(QImage());
    // Destroys the old monitor first; the assignment alone would build the new one while the old
    // one still exists.
    m_monitor.reset();
    m_monitor = std::make_unique<KvoLiveScreenMonitor>(uid, m_shareType, false);
    m_monitor->StartupActivePullMode(true);
    m_spinner->start(); // until there is a picture
    connect(m_monitor.get(), &KvoLiveScreenMonitor::imageReady, this, &DesktopSharePlayer::onImage);
    connect(m_monitor.get(), &KvoLiveScreenMonitor::frameReady, this, &DesktopSharePlayer::onFrame);
    m_requestTimer.start();
}

void DesktopSharePlayer::stopPlay()
{
    m_uid = 0;
    m_rendererWidget->hide();
}

void DesktopSharePlayer::onImage(const QImage &image)
{
    // The last picture stays under the spinner until the next one comes.
    if (image.isNull()) {
        m_spinner->start();
        return;
    }
    m_renderer->drawImage(image);
    m_spinner->stop();
}

void DesktopSharePlayer::onFrame(const KvoFrameData &frame)
{
    m_spinner->stop();
    // The RGB branch passes a bare pointer into these bytes, so this variable must live until the
    // call is over.
    const QByteArray data = frame.getData();
    const int format = frame.getPixFormat();
    // The format selects the layout: 2 is one block of RGB, 0 and 12 are planes with a line size
    // for each of the three. With another format the last picture stays.
    if (format == 2) {
        m_renderer->setRGBData(
            reinterpret_cast<const uchar *>(data.constData()), frame.getWidth(), frame.getHeight());
    } else if (format == 0 || format == 12) {
        const int lineSizes[] = {frame.getLineSize(0), frame.getLineSize(1), frame.getLineSize(2)};
        m_renderer->setYUVData(data, lineSizes, frame.getWidth(), frame.getHeight());
    }
}

void DesktopSharePlayer::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    // While a member is shown, the renderer's widget fills the layout and covers this area.
    if (!isPlaying())
        paintWaitingPicture(painter, rect());
}
