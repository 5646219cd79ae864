/*
 * Puts a small bar with a zoom and a reload button into a title bar, and opens a zoom slider
 * beside it on demand. Clicks and slider moves go to zoomIn(), zoomOut() and setScaleFactor(), and
 * showScalePercent() brings a percentage back to slider and button. The constructor has to build
 * the widgets before it connects and sizes them. They are children of the title bar and may be
 * gone before this object, so several methods test their pointers first.
 */
#include "lmssubtitlebar.h"

#include "common/covers.h"
#include "common/textid.h"
#include "sharingwidget/windowsurroundings.h"

#include <KvoBase/customedeventfilter.h>
#include <KvoBase/kvobaseutils.h>
#include <KvoBasicWidgets/framelessmanager.h>
#include <KvoCoreEngine/statestore.h>
#include <KvoTouchSupport/kvotouch.h>
#include <KvoWidgets/kvoimagesliderwidget.h>

#include <QHBoxLayout>
#include <QLabel>
#include <QTimer>
#include <QToolButton>
#include <QWindow>

namespace {

constexpr int GapToAnchor = 5;
constexpr int Gap = 10;
constexpr int SeparatorWidth = 1;
constexpr int ScaleDelay = 200; // ms, while the slider is dragged
constexpr int ReloadPause = 2000; // ms, in which the button rests

const QString ReloadStyle = QStringLiteral(
    "QToolButton {border: none; image: url(:/WebShareWidget/images/WebShareWidget/reload.svg);}"
    "QToolButton:hover {image: url(:/WebShareWidget/images/WebShareWidget/reload_hover.svg);}"
    "QToolButton:pressed {image: url(:/WebShareWidget/images/WebShareWidget/reload_click.svg);}"
    "QToolButton:disabled {image: url(:/WebShareWidget/images/WebShareWidget/reload_disable.svg);}");
const QString ScaleStyle
    = QStringLiteral("QToolButton {border: none; color: #C3C3C3;"
                     " image: url(:/ImageEditor/images/ImageEditor/scalingratio_background.svg);}"
                     "QToolButton#scalingRatioBtn1 {font-size: 12px;}"
                     "QToolButton:disabled {color: #808080;}");

bool isElectronic()
{
    return SurroundingsPointer()->isEClassroomMode();
}

QString percentText(int percent)
{
    return QString::number(percent) + QLatin1Char('%');
}

// Without margins or spacing of its own, so that the gaps are just those added by hand;
// updateButtonWidths() counts on that.
QHBoxLayout *row(QWidget *widget)
{
    auto *row = new QHBoxLayout(widget);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(0);
    return row;
}

QLabel *separator(QWidget *parent)
{
    auto *line = new QLabel(parent);
    line->setFixedSize(SeparatorWidth, 14);
    line->setStyleSheet(QStringLiteral("background-color: rgba(255, 255, 255, 0.16)"));
    return line;
}

} // namespace

// titleBar has to be a widget. Outside the electronic classroom it also needs a box layout, into
// which the bar is put.
LMSSubTitleBar::LMSSubTitleBar(QObject *titleBar, QWidget *anchor, QObject *watchedWindow)
    : m_id(KvoBaseUtils::createUuid())
{
    auto *parent = qobject_cast<QWidget *>(titleBar);
    buildBar(parent);
    connectSlider();
    updateButtonWidths();
    if (!isElectronic()) { // there the window's frame takes it
        auto *row = qobject_cast<QBoxLayout *>(parent->layout());
        // The bar takes the anchor's index and so lands just before it: with the anchor at 3, the
        // bar gets 3 and the anchor 4. If the anchor isn't in the layout, the index is -1 and the
        // bar goes to the end.
        row->insertWidget(row->indexOf(anchor), m_bar);
    }
    // The slider is placed by screen coordinates when it opens and doesn't follow the window, so
    // it closes once that moves, hides or changes its size.
    new CustomedEventFilter(
        watchedWindow,
        [slider = m_slider](QObject *, QEvent *) {
            if (slider)
                slider->hide();
            return false;
        },
        {QEvent::Move, QEvent::Hide, QEvent::Resize}, m_bar);
}

LMSSubTitleBar::~LMSSubTitleBar()
{
    // The title bar may outlive this object, while the connections made on the bar use "this". So
    // both widgets are deleted here and not left to their parent.
    delete m_slider;
    delete m_bar; // what it still waits for goes with it
}

// Each button shares an area with its gaps and separator, so hiding the area leaves no stray line
// behind. The slider is in no layout, as it opens by itself.
void LMSSubTitleBar::buildBar(QWidget *titleBar)
{
    m_bar = new QWidget(titleBar);
    m_bar->setObjectName(QStringLiteral("subTitleBar"));

    m_scaleArea = new QWidget(m_bar);
    m_scaleButton = new QToolButton(m_scaleArea);
    m_scaleButton->setObjectName(QStringLiteral("scalingRatioBtn1"));
    // The width is set by updateButtonWidths(); the height fills the row, whatever the button
    // would ask for.
    m_scaleButton->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Ignored);
    m_scaleButton->setToolTip(trId("ID_Image_ScalingRatio"));
    m_scaleButton->setText(percentText(100));
    m_scaleButton->setStyleSheet(ScaleStyle);
    QHBoxLayout *scale = row(m_scaleArea);
    scale->addWidget(m_scaleButton);
    scale->addSpacing(Gap);
    scale->addWidget(separator(m_scaleArea));

    m_reloadArea = new QWidget(m_bar);
    m_reloadButton = new QToolButton(m_reloadArea);
    m_reloadButton->setObjectName(QStringLiteral("reloadBtn1"));
    m_reloadButton->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Ignored);
    m_reloadButton->setToolTip(trId("ID_WebShare_Reload"));
    m_reloadButton->setStyleSheet(ReloadStyle);
    QHBoxLayout *reload = row(m_reloadArea);
    reload->addSpacing(Gap);
    reload->addWidget(m_reloadButton);
    reload->addSpacing(Gap);
    reload->addWidget(separator(m_reloadArea));

    QHBoxLayout *bar = row(m_bar);
    // Replaces the zero margins from row(), to keep a distance from the anchor on the right.
    bar->setContentsMargins(0, 0, GapToAnchor, 0);
    bar->addWidget(m_scaleArea);
    bar->addWidget(m_reloadArea);

    m_slider = new KvoImageSliderWidget(titleBar);
    // Factors, not percent: 100% to 400% on the button.
    m_slider->setRange(1.0, 4.0);
}

// The bar or its button is the context of each connection, so the connections end with these
// widgets.
void LMSSubTitleBar::connectSlider()
{
    QObject::connect(m_scaleButton, &QToolButton::clicked, m_bar, [this] { toggleScalePopup(); });
    QObject::connect(
        m_slider, &KvoImageSliderWidget::signalZoomin, m_bar, [this] { showScalePercent(zoomIn()); });
    QObject::connect(
        m_slider, &KvoImageSliderWidget::signalZoomout, m_bar, [this] { showScalePercent(zoomOut()); });
    QObject::connect(m_slider, &KvoImageSliderWidget::signalScaleChanged, m_bar, [this](double scale) {
        // Rounded to whole percent when the signal comes, so 1.256 gives 126. Page and button text
        // change together in the delayed step. m_id is unique to this bar, which keeps its delayed
        // actions apart from those of other bars.
        const auto apply = [this, percent = qRound(scale * 100)] {
            setScaleFactor(QSharedPointer<OpaqueCommonPod>::create(percent));
            m_scaleButton->setText(percentText(percent));
        };
        StateStore::instance().bufferActionById(m_id, apply, ScaleDelay, m_scaleButton);
    });
    QObject::connect(
        KvoTouch::instance(), &KvoTouch::turnedAway, m_scaleButton, [this](QWindow *, const QPoint &place) {
            // A press on the button must not count as outside: the slider would hide, and the
            // click that follows would open it again.
            if (m_slider && !covers(m_slider, place) && !covers(m_scaleButton, place))
                m_slider->hide();
        });
}

void LMSSubTitleBar::toggleScalePopup()
{
    if (m_slider->isVisible()) {
        m_slider->hide();
        return;
    }
    const QPoint offset = isElectronic() ? QPoint(20, -90) : QPoint(25, 20);
    const QPoint button = m_scaleButton->mapToGlobal(QPoint());
    QRect place = m_slider->geometry();
    // Centres the slider on a point beside the button's corner. With the button at (500, 300), the
    // offset (25, 20) and a width of 40, the corner is at (505, 320). The offset of the electronic
    // classroom puts it above the button instead, at a height of 210.
    place.moveTopLeft(button + offset - QPoint(place.width() / 2, 0));

    FramelessManager::createWindowHandle(m_slider); // else it would open on the screen of the main window
    // windowHandle() is null without a native window, so the handle has to be created first. The
    // button's place decides the screen, which is set before the slider gets its position and
    // shows.
    m_slider->windowHandle()->setScreen(KvoBaseUtils::screen(button));
    m_slider->setGeometry(place);
    m_slider->show();
}

// --- Size

void LMSSubTitleBar::updateButtonWidths()
{
    // The width setters may be called after the title bar has taken the buttons with it.
    if (!m_scaleButton || !m_reloadButton)
        return;
    m_scaleButton->setFixedWidth(m_scaleWidth);
    m_reloadButton->setFixedWidth(m_reloadWidth);
    // Has to match the spacings in buildBar(): a button of 40 makes 40 + 10 + 1 = 51 here, and 40
    // + 20 + 1 = 61 for the reload area with its two gaps.
    m_scaleArea->setFixedWidth(m_scaleWidth + Gap + SeparatorWidth);
    m_reloadArea->setFixedWidth(m_reloadWidth + 2 * Gap + SeparatorWidth);
}

void LMSSubTitleBar::setReloadButtonWidth(int width)
{
    m_reloadWidth = width;
    updateButtonWidths();
}

void LMSSubTitleBar::setScaleButtonWidth(int width)
{
    m_scaleWidth = width;
    updateButtonWidths();
}

void LMSSubTitleBar::restReloadButton()
{
    m_reloadButton->setEnabled(false);
    // The button is the timer's context, so if it is destroyed during the pause, the lambda with
    // its plain pointer doesn't run.
    QTimer::singleShot(
        ReloadPause, m_reloadButton, [button = m_reloadButton.data()] { button->setEnabled(true); });
}

// --- What shows

void LMSSubTitleBar::setReloadVisible(bool visible)
{
    if (m_reloadArea)
        m_reloadArea->setVisible(visible);
}

void LMSSubTitleBar::setScaleVisible(bool visible)
{
    if (m_scaleArea)
        m_scaleArea->setVisible(visible);
    // The slider isn't part of the area and would stay open without its button. Showing the area
    // again doesn't open it.
    if (m_slider && !visible)
        m_slider->hide();
}

// The way back from the conversion in connectSlider(): 150 sets the slider to 1.5 and the button
// to "150%".
void LMSSubTitleBar::showScalePercent(int percent)
{
    if (!m_slider || !m_scaleButton)
        return;
    m_slider->setCurrentScale(percent / 100.0);
    m_scaleButton->setText(percentText(percent));
}
