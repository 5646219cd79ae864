/*
 * Wraps the volume bar in a frameless window of fixed size with a painted background. The bar
 * holds the value, so setVolume and volume() go straight to it, and its signals are passed on to
 * the owner.
 */
#include "kvosliderwidgetver.h"

#include "kvosliderbarver.h"
#include "paintstretched.h"

#include <QDebug>
#include <QHBoxLayout>

namespace {

constexpr QSize PopupSize(64, 154);
constexpr int HideDelayMs = 3000;

} // namespace

KvoSliderWidgetVer::KvoSliderWidgetVer(QWidget *parent)
    : QWidget(parent, Qt::Tool | Qt::FramelessWindowHint)
    , m_bar(new KvoSliderBarVer(this))
{
    setAttribute(Qt::WA_TranslucentBackground);
    setFixedSize(PopupSize);
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_bar, 0, Qt::AlignCenter);

    connect(m_bar, &KvoSliderBarVer::signalsPotionChanged, this, &KvoSliderWidgetVer::signalPosChanged);
    // The value is dropped here. A volume set by code sends this signal too, so it alone doesn't
    // prove that the user did something.
    connect(m_bar, &KvoSliderBarVer::signalsPotionChanged, this, &KvoSliderWidgetVer::sliderbarUserPressed);
    connect(m_bar, &KvoSliderBarVer::signalsFinish, this, &KvoSliderWidgetVer::signalsFinish);
    m_hideTimer.setSingleShot(true);
    connect(&m_hideTimer, &QTimer::timeout, this, &QWidget::hide);
}

KvoSliderWidgetVer::~KvoSliderWidgetVer()
{
    qInfo() << "destruction KvoSliderWidgetVer";
}

void KvoSliderWidgetVer::setVolume(int value)
{
    m_bar->setVolume(value);
}

int KvoSliderWidgetVer::volume() const
{
    return m_bar->volume();
}

void KvoSliderWidgetVer::doSomeWork()
{
    // A further call while the timer runs begins the three seconds anew.
    m_hideTimer.start(HideDelayMs);
}

void KvoSliderWidgetVer::paintEvent(QPaintEvent *)
{
    paintStretched(this, QStringLiteral(":/MediaWidget/images/MediaWidget/kvoSliderbarWidget_Ver-bg.png"));
}
