#include "mediavideoshowwidget.h"

#include "common/classtrack.h"
#include "common/kvowidgetshadowradiusmgr.h"
#include "common/statusbytes.h"
#include "common/textid.h"
#include "common/webserver.h"
#include "coursewarefiledetail/filedetail.h"
#include "mediacontrols.h"
#include "qvolumetoolbutton.h"
#include "sharingwidgetmgr/windowfactory.h"
#include "videoarea.h"

#include <KvoBase/kvosettings.h>
#include <KvoWidgets/kvogestureguidewidget.h>
#include <KvoWidgets/kvorestartobscurationwidget.h>
#include <LinkEngine/newfeature.h>

#include <QDebug>
#include <QEvent>
#include <QHBoxLayout>
#include <QSlider>

namespace {

constexpr int SmallestWidth = 456; // reference units
constexpr int BarHeight = 24;
constexpr int ClassroomBarHeight = 48;
constexpr int MaximisedBarWidth = 498;
const QString EncryptedFeature = QStringLiteral("openPM3U8");

const bool registered = WindowFactory::add(
    SharingWidget::Video, {"mp4", WindowKind::Media}, [](const WindowFactory::Received &window) {
        return new MediaVideoShowWidget(FileKey(), window.parent());
    });

} // namespace

MediaVideoShowWidget::MediaVideoShowWidget(FileKey key, QWidget *parent)
    : MediaWindowBase(Video, key, parent, false)
    , m_videoWidget(new VideoArea(m_player, this))
    , m_bar(makeBar())
{
    m_videoWidget->installEventFilter(this);
    m_bar->installEventFilter(this);
    m_containerLayout->addWidget(m_titleBar);
    m_containerLayout->addWidget(m_videoWidget, 1);
    if (m_widgetMgr->isEClassroomMode()) {
        takeBarIntoClassroomFrame(m_bar);
        if (m_isTeacher || m_isTeacherAssistant)
            initRestartPanel();
        showGestureGuide(KvoGestureGuideWidget::Video);
    } else {
        m_containerLayout->addWidget(m_bar);
    }

    connect(m_controls, &MediaControls::positionMoved, this, [this](int position) { seek(position, false); });
    connect(m_player, &KvoAVPlayer::started, this, &MediaVideoShowWidget::onStarted);
}

MediaVideoShowWidget::~MediaVideoShowWidget()
{
    if (!m_source.m3u8Info.fileUrl.isEmpty() && isMyOpen())
        NewFeature::getInstance()->clearNewFeatureNotice(EncryptedFeature);
}

// --- Bar

QWidget *MediaVideoShowWidget::makeBar()
{
    auto *bar = new QWidget(this);
    bar->setObjectName(QStringLiteral("videoControlWidget"));
    KvoWidgetShadowRadiusMgr::instance()->setWidgetBackground(bar, QStringLiteral("#FF2F2F2F"), true);
    bar->setFixedHeight(m_widgetMgr->isEClassroomMode() ? ClassroomBarHeight : BarHeight);

    auto *row = new QHBoxLayout(bar);
    row->setContentsMargins(12, 0, 12, 0);
    row->setSpacing(8);
    row->addWidget(m_controls->playButton());
    row->addWidget(m_controls->positionSlider());
    row->addWidget(m_controls->timeText());
    row->addWidget(m_controls->volumeButton());
    row->addWidget(m_controls->repeatButton());
    return bar;
}

void MediaVideoShowWidget::takeBarIntoClassroomFrame(QWidget *bar)
{
    m_divider = new QWidget(bar);
    m_divider->setFixedSize(1, 18);
    m_divider->setStyleSheet(QStringLiteral("background-color: #29FFFFFF;"));
    bar->layout()->addWidget(m_divider);

    auto *layout = new QHBoxLayout;
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(bar);
    takeBarIntoFrame(layout);
    KvoWidgetShadowRadiusMgr::instance()->setWidgetFixedHeight(m_dragWidget, ClassroomBarHeight);
}

void MediaVideoShowWidget::setMaximum(bool maximum)
{
    if (m_widgetMgr->isEClassroomMode()) {
        m_divider->setVisible(!maximum);
        m_bar->setMinimumWidth(maximum ? MaximisedBarWidth : 0);
        m_bar->setMaximumWidth(maximum ? MaximisedBarWidth : QWIDGETSIZE_MAX);
    }
    MediaWindowBase::setMaximum(maximum);
    if (m_restartPanel)
        m_restartPanel->updateButtonSize(maximum);
}

bool MediaVideoShowWidget::mayOperate() const
{
    return m_isTeacher || m_isTeacherAssistant || (getAuthority() && hasLoaded());
}

// --- Opening

void MediaVideoShowWidget::openVideo(const QString &fileId, const QString &fileName, const QString &mediaPath,
    QRect area, const QString &thumbnailPath, const QString &m3u8Path, const M3u8Info &m3u8Info)
{
    setFileId(fileId);
    setFilename(fileName);
    m_mediaPath = mediaPath;
    m_source = {thumbnailPath, m3u8Path, m3u8Info};
    open(area);
    preparePlay();
}

void MediaVideoShowWidget::open(QRect area)
{
    generateMinSize(SmallestWidth, 0);
    setArea(correctMinSize(area));
    if (!m_source.m3u8Info.fileUrl.isEmpty() && isMyOpen())
        NewFeature::getInstance()->sendNewFeatureNotice(EncryptedFeature);
    downloadPreviewImage();
    m_widgetMgr->showWidgetOnCreate(this);
}

QUrl MediaVideoShowWidget::getPlayUrl()
{
    const M3u8Info &access = m_source.m3u8Info;
    const bool isEncrypted = !access.fileUrl.isEmpty();
    m_player->setCryptoMode(isEncrypted);
    QString path = m_mediaPath;
    if (isEncrypted) {
        m_player->setCryptoHlsParam(access.privateKey, access.token, access.auth);
        path = access.fileUrl;
    } else if (m_source.m3u8Path.size() > 1
        && KvoSettings::instance()->getLocalThenNet(QStringLiteral("m3u8First"), true).toBool()) {
        path = m_source.m3u8Path;
    }
    const QString url = onWebServer(path);
    qInfo() << "getPlayUrl" << withoutQueries(url);
    return QUrl::fromUserInput(url);
}

// --- Picture

void MediaVideoShowWidget::downloadPreviewImage()
{
    m_videoWidget->downloadCover(QUrl::fromUserInput(onWebServer(m_source.thumbnailPath)));
}

void MediaVideoShowWidget::showState(emPlayState state)
{
    if (state == PlayPlaying && !m_hasStarted && !m_sinceStart.isValid())
        m_sinceStart.start();
    if (m_restartPanel)
        m_restartPanel->setVisible(state == PlayStopped);
}

void MediaVideoShowWidget::showError(const KVOAVPlayerError &error)
{
    m_videoWidget->showError(trId("ID_mediavideoshow_ErrorWithTwoParameter")
                                 .arg(QString::number(error.error()), error.decoderErrorString()));
}

void MediaVideoShowWidget::initRestartPanel()
{
    m_restartPanel = new KvoRestartObscurationWidget(m_videoWidget);
    m_restartPanel->hide();
    connect(m_restartPanel, &KvoRestartObscurationWidget::restart, this, [this] {
        trackOperation(QStringLiteral("重播"));
        onTogglePlay();
    });
    connect(m_restartPanel, &KvoRestartObscurationWidget::closeWidget, this, [this] {
        trackOperation(QStringLiteral("关闭"));
        onCloseTriggered();
    });
}

bool MediaVideoShowWidget::eventFilter(QObject *watched, QEvent *event)
{
    if (watched == m_videoWidget && event->type() == QEvent::Resize)
        m_videoWidget->setVideoSize(m_originalSize);
    if (watched == m_bar && event->type() == QEvent::Resize)
        m_controls->fitTimeText(m_bar->layout(), m_bar->width());
    return MediaWindowBase::eventFilter(watched, event);
}

void MediaVideoShowWidget::onStarted()
{
    if (std::exchange(m_hasStarted, true) || !m_sinceStart.isValid())
        return;
    trackInClass(QStringLiteral("CloudFileOperation"),
        {{QStringLiteral("Fframe_loading_timeInterval"), m_sinceStart.elapsed() / 1000.0},
            {QStringLiteral("file_type"), QStringLiteral("视频课件")},
            {QStringLiteral("file_name"), filename()}, {QStringLiteral("file_id"), fileId()}});
}

// --- Keeping in step

void MediaVideoShowWidget::writeTail(StatusWriter &status)
{
    writePlayer(status);
    status.text(m_source.thumbnailPath)
        .int32(repeat())
        .text(m_source.m3u8Path)
        .text(m_source.m3u8Info.fileUrl)
        .bytes(m_source.m3u8Info.privateKey)
        .bytes(m_source.m3u8Info.token);
}

// Older members end after any of the fields behind those of the player.
bool MediaVideoShowWidget::readTail(StatusReader &status, const Received &received)
{
    const PlayerStatus player(status);
    Source source = m_source;
    int repeat = this->repeat();
    if (!status.atEnd())
        source.thumbnailPath = status.text();
    if (!status.atEnd())
        repeat = status.int32();
    if (!status.atEnd())
        source.m3u8Path = status.text();
    if (!status.atEnd())
        source.m3u8Info.fileUrl = status.text();
    if (!status.atEnd())
        source.m3u8Info.privateKey = status.bytes();
    if (!status.atEnd())
        source.m3u8Info.token = status.bytes();
    if (!status.ok() || !player.isPlausible() || repeat < -1)
        return false;

    const bool isOther = player.mediaPath != m_mediaPath;
    if (!m_source.thumbnailPath.isEmpty())
        source.thumbnailPath = m_source.thumbnailPath;
    m_mediaPath = player.mediaPath;
    m_source = source;
    followRepeat(repeat, received.isFirst);
    if (received.isFirst)
        open(area());
    follow(player, isOther);
    return true;
}
