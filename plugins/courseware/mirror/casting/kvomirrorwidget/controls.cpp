// The controls over a cast screen, and the windows that they open.

#include "kvomirrorwidget.h"

#include "common/classtrack.h"
#include "mirror/casting/castplayerarea.h"
#include "mirror/casting/castsenderbar.h"
#include "mirror/guides/kvomirrorsettingwidget.h"
#include "mirror/guides/mirrorcodepage.h"

#include <KvoWidgets/kvomirrorcontrol.h>
#include <LinkEngine/model.h>

#include <QScreen>
#include <QToolButton>

namespace {

constexpr double FullClassroom = 1920; // in which the popups have their full size
constexpr double SmallestRatio = 0.8; // below, their text can't be read
constexpr QSizeF PopupSize(365, 430);
constexpr int GapAbove = 25;
constexpr int GapBelow = 20;
constexpr int GapAtEdge = 10;
constexpr int BarHeight = 30; // for its buttons
constexpr int BarHeightWithTabs = 40;

} // namespace

// Runs before the player area is created. The handlers below read m_playerParent only when a
// signal arrives, so nothing here may make the bar emit one at once.
void KvoMirrorWidget::initCheckBtns()
{
    // The window margin takes the same height as the bar, so that the content starts right below
    // it.
    m_titleBarHeight = Model::getInstance()->isTabletClass() ? BarHeightWithTabs : BarHeight;
    m_titleBar->setFixedHeight(m_titleBarHeight);
    setWindowMargin({0, m_titleBarHeight, 0, 0});
    m_titleBar->setStyleSheet(QStringLiteral("background-color:#212121;"));
    m_toolBar = new CastSenderBar(this);
    connect(m_toolBar, &CastSenderBar::used, this, &KvoMirrorWidget::trackCastBtnClick);
    connect(m_toolBar, &CastSenderBar::senderChosen, this, [this](const QString &uuid) {
        KvoMirrorControl::instance()->requestScreenProjection(uuid);
        m_playerParent->setDevice(uuid);
        reportOutputSize();
        // Put off until control is back in the event loop. With the area as context, the call is
        // dropped if the area is deleted before.
        QTimer::singleShot(0, m_playerParent, &CastPlayerArea::showWaiting);
    });
    connect(m_toolBar, &CastSenderBar::codeWanted, this, &KvoMirrorWidget::showMirrorCode);
    connect(m_toolBar, &CastSenderBar::settingsWanted, this, &KvoMirrorWidget::showSettings);
    connect(m_toolBar, &CastSenderBar::fullScreenWanted, this, [this] {
        trackCastBtnClick(QStringLiteral("全屏"));
        KvoMirrorControl::instance()->showFullScreen();
        const QSize size = m_playerParent->imageSize();
        KvoMirrorControl::instance()->setImageSize(size.width(), size.height());
    });

    // Made once with the bar and kept, while the code popup is made when it is first wanted.
    m_settingWidget = new KvoMirrorSettingWidget(this);
    connect(
        m_settingWidget, &KvoMirrorSettingWidget::playSoundStateChanged, this, &KvoMirrorWidget::onPlaySound);
    connect(m_settingWidget, &KvoMirrorSettingWidget::shareSoundStateChanged, this,
        &KvoMirrorWidget::onShareSound);
}

// Scales the popups with the classroom's width: 1920 gives 1, 1600 gives about 0.83, and 1200
// would give 0.625 but is held at 0.8. There is no upper limit, so 2560 gives about 1.33. Without
// a classroom the parent's width counts.
double KvoMirrorWidget::popupRatio() const
{
    const QWidget *classroom = m_classroom ? m_classroom.data() : parentWidget();
    return qMax(SmallestRatio, classroom->width() / FullClassroom);
}

// Below it; in the electronic classroom, where the buttons are at the bottom, above it.
void KvoMirrorWidget::placeAtButton(QWidget *popup, const QWidget *button) const
{
    const QWidget *classroom = m_classroom ? m_classroom.data() : parentWidget();
    const int rightEdge = classroom->mapToGlobal(classroom->rect().topRight()).x();
    const QPoint anchor = button->mapToGlobal(button->rect().center());
    // Centred on the button, unless that crosses the classroom's right edge. With the edge at
    // 1919, a button at 1850 and a popup 365 wide, left is 1668 and the popup would reach 2033, so
    // it moves to 1544.
    int left = anchor.x() - popup->width() / 2;
    if (left + popup->width() > rightEdge)
        left = rightEdge - popup->width() - GapAtEdge;
    const int top
        = m_widgetMgr->isEClassroomMode() ? anchor.y() - popup->height() - GapAbove : anchor.y() + GapBelow;
    const QRect screen = button->screen()->availableGeometry();
    // bottom() is the last row inside, hence the + 1: on a screen from 0 to 1079 a popup 430 high
    // starts at 650 at the lowest. The top limit is applied last, so a popup higher than the
    // screen keeps its upper edge in view.
    popup->move(left, qMax(screen.top(), qMin(top, screen.bottom() - popup->height() + 1)));
}

void KvoMirrorWidget::showMirrorCode()
{
    trackCastBtnClick(QStringLiteral("展示投屏码"));
    // Kept after the first use; onMirrorInfos updates it from then on.
    if (!m_mirrorCodePopup)
        m_mirrorCodePopup = std::make_unique<MirrorCodePage>(nullptr, true);
    const double ratio = popupRatio();
    // The size must be set before placeAtButton, which calculates with it. At a ratio of 0.8 it is
    // 292 by 344.
    m_mirrorCodePopup->setFixedSize(int(PopupSize.width() * ratio), int(PopupSize.height() * ratio));
    m_mirrorCodePopup->setRatio(float(ratio));
    // A popup made just now has missed the earlier onMirrorInfos, so it gets the stored values.
    m_mirrorCodePopup->setMirrorCode(m_qrUrl, m_mirrorCode);
    placeAtButton(m_mirrorCodePopup.get(), m_toolBar->codeButton());
    m_mirrorCodePopup->show();
    m_mirrorCodePopup->setRatio(float(ratio));
}

void KvoMirrorWidget::showSettings()
{
    trackCastBtnClick(QStringLiteral("设置"));
    const double ratio = popupRatio();
    // As with the code popup, the size comes before the placing. The ratio is taken anew at each
    // opening, because the classroom may have been resized since.
    m_settingWidget->setFixedSize(int(PopupSize.width() * ratio), int(PopupSize.height() * ratio));
    m_settingWidget->setRatio(float(ratio));
    placeAtButton(m_settingWidget, m_toolBar->settingButton());
    m_settingWidget->show();
    m_settingWidget->setRatio(float(ratio));
}

// The window keeps no copy of the switch; the control is the one that gets the new state.
void KvoMirrorWidget::onShareSound(bool state)
{
    trackCastBtnClick(state ? QStringLiteral("开启共享声音") : QStringLiteral("关闭共享声音"));
    KvoMirrorControl::instance()->setShareAudio(state);
}

void KvoMirrorWidget::onPlaySound(bool state)
{
    trackCastBtnClick(state ? QStringLiteral("开启本地播放声音") : QStringLiteral("关闭本地播放声音"));
    KvoMirrorControl::instance()->setPlayAudio(state);
}

// Reads m_toolBar without a check, so initCheckBtns must have run. The same text goes into both
// fields, and the number is that of the devices in the bar at this moment.
void KvoMirrorWidget::trackCastBtnClick(const QString &text) const
{
    trackInClass(QStringLiteral("ScreenCastBtnClick"),
        {{QStringLiteral("name"), text}, {QStringLiteral("operation_type"), text},
            {QStringLiteral("send_number"), m_toolBar->count()}});
}
