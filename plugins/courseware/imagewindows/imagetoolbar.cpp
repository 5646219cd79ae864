/*
 * Builds the buttons of an image window and lays them out in one of two ways, settled in the
 * constructor: a low bar with small buttons, or a row of large ones that the window's frame takes
 * over. Both ways fill the same m_row. Buttons that a kind or a mode lacks stay null. Clicks are
 * not handled here: the window connects to the buttons itself and reports scale, authority and
 * width back through the setters.
 */
#include "imagetoolbar.h"

#include "common/textid.h"

#include <QHBoxLayout>
#include <QPushButton>
#include <QToolButton>

namespace {

constexpr int Gap = 10;
constexpr int GroupWidth = 210;
constexpr int NarrowestForSwitching = 500; // pixels
constexpr int NarrowestForScaling = 400; // below, fingers still do it

template <class Button>
Button *button(const char *name, const QSize &size, const char *toolTip, QWidget *parent)
{
    auto *button = new Button(parent);
    button->setObjectName(QLatin1String(name));
    button->setFixedSize(size);
    button->setCursor(Qt::ArrowCursor);
    // A click leaves the keyboard focus where it was, so that writing can go on there.
    button->setFocusPolicy(Qt::NoFocus);
    if (toolTip)
        button->setToolTip(trId(toolTip));
    return button;
}

QHBoxLayout *row(int spacing = 0)
{
    auto *row = new QHBoxLayout;
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(spacing);
    return row;
}

} // namespace

ImageToolBar::ImageToolBar(Kind kind, bool isElectronic, QWidget *window)
    : QWidget(window)
    , m_row(row())
{
    const QSize large(32, 48);
    const QSize size = isElectronic ? large : QSize(22, 22);
    const QSize scaleSize
        = isElectronic ? QSize(kind == Editing ? 66 : 56, 48) : QSize(56, kind == Editing ? 24 : 22);

    if (isElectronic)
        switchBtn = button<QToolButton>("switchBtn", large, nullptr, this);
    // The holder has no layout: both buttons lie in its top left corner, one over the other, and
    // take the room of one. That is why just one of them may show at a time.
    fitButtons = new QWidget(this);
    fitButtons->setFixedSize(size);
    adaptBtn = button<QToolButton>("adaptBtn", size, "ID_AdaptiveImageSize", fitButtons);
    restoreBtn = button<QToolButton>("restoreBtn", size, "ID_OriginalImageSize", fitButtons);
    setRestoreBtnVisible(true);
    scaleBtn = button<QToolButton>(
        isElectronic ? "scalingRatioBtn" : "scalingRatioBtn1", scaleSize, "ID_Image_ScalingRatio", this);
    // Reads 0% until the window passes on a scale from the viewer.
    setScale(0);
    rotateBtn = button<QToolButton>("rotateBtn", size, "ID_Rotate_Flip", this);
    if (kind == Editing) {
        const QSize turnSize = isElectronic ? large : QSize(24, 24);
        saveBtn = button<QPushButton>("saveBtn", size, "ID_SAVE", this);
        saveBtn->hide();
        leftSwitchBtn = button<QPushButton>("leftSwitchBtn", turnSize, nullptr, this);
        rightSwitchBtn = button<QPushButton>("rightSwitchBtn", turnSize, nullptr, this);
    }

    // This sets the minimum height too, which ImageWindow reads in its constructor before any
    // layout has run.
    setFixedHeight(isElectronic ? large.height() : 28);
    if (isElectronic)
        fillRow();
    else
        fillBar();
}

void ImageToolBar::fillBar()
{
    auto *tools = row();
    tools->addSpacing(Gap);
    tools->addWidget(fitButtons);
    tools->addWidget(scaleBtn);
    tools->addWidget(separator({1, 12}));
    tools->addSpacing(Gap);
    tools->addWidget(rotateBtn);
    if (saveBtn) {
        QSizePolicy policy = saveBtn->sizePolicy();
        policy.setRetainSizeWhenHidden(true); // the buttons in the middle stay there
        saveBtn->setSizePolicy(policy);
        tools->addSpacing(Gap);
        tools->addWidget(saveBtn);
    }
    // Fills the left group up to GroupWidth. When viewing, the tools take 10 + 22 + 56 + 1 + 10 +
    // 22 = 121 pixels, so 89 are spare. When editing, the gap and saveBtn add 32, which leaves 57.
    const int spare = GroupWidth - tools->sizeHint().width();
    tools->addSpacerItem(new QSpacerItem(spare, 0, QSizePolicy::Maximum));

    m_row->addLayout(tools);
    m_row->addStretch();
    if (leftSwitchBtn) {
        auto *turning = row(14);
        turning->addWidget(leftSwitchBtn);
        turning->addWidget(rightSwitchBtn);
        m_row->addLayout(turning);
        m_row->addStretch();
        // Keeps them in the middle, while there is room.
        m_row->addSpacerItem(new QSpacerItem(GroupWidth, 0, QSizePolicy::Maximum));
    }
    setLayout(m_row);
}

// The row is not set as the layout of this bar, because takeRow() hands it on. Its widgets are
// children of the bar until the row joins the layout of another widget, which then becomes their
// parent.
void ImageToolBar::fillRow()
{
    const auto addGap = [this](int width) { // while there is room
        m_row->addSpacerItem(new QSpacerItem(width, 0, QSizePolicy::Maximum));
    };
    const auto add = [&](QWidget *widget) {
        m_row->addWidget(widget);
        addGap(Gap);
    };
    addGap(12);
    m_row->addWidget(switchBtn);
    m_row->addStretch();
    add(scaleBtn);
    add(fitButtons);
    add(separator({1, 18}));
    if (saveBtn)
        add(saveBtn);
    add(rotateBtn);
    if (leftSwitchBtn) {
        add(separator({1, 18}));
        auto *turning = row(Gap); // the left one stays left when the row changes sides
        turning->addWidget(leftSwitchBtn);
        turning->addWidget(rightSwitchBtn);
        auto *holder = new QWidget(this);
        // A direction that is set explicitly is not replaced by the one a parent passes on.
        holder->setLayoutDirection(Qt::LeftToRight);
        holder->setLayout(turning);
        add(holder);
    }
    m_row->addWidget(separator({1, 18}));
}

QHBoxLayout *ImageToolBar::takeRow()
{
    return m_row;
}

// Needs switchBtn, which exists in an electronic classroom only. A width of 450 hides that button
// and keeps the scale and fit buttons; at 399 all of them are hidden.
void ImageToolBar::fitInto(int windowWidth)
{
    switchBtn->setVisible(windowWidth >= NarrowestForSwitching);
    scaleBtn->setVisible(windowWidth >= NarrowestForScaling);
    fitButtons->setVisible(windowWidth >= NarrowestForScaling);
}

QWidget *ImageToolBar::separator(const QSize &size)
{
    auto *line = new QWidget(this);
    line->setFixedSize(size);
    line->setStyleSheet(QStringLiteral("background: #29FFFFFF;"));
    return line;
}

void ImageToolBar::setTools(QWidget *tools)
{
    // In the editing bar the last item is the spacer that balances the left group. A smaller
    // spacer and the tools replace it and are as wide together: tools of 80 pixels get 130 before
    // them, again 210.
    const int last = m_row->count() - 1;
    if (m_row->itemAt(last)->spacerItem())
        delete m_row->takeAt(last);
    m_row->addSpacerItem(new QSpacerItem(GroupWidth - tools->sizeHint().width(), 0, QSizePolicy::Maximum));
    m_row->addWidget(tools);
}

void ImageToolBar::setScale(double scale)
{
    // Rounded to whole percents: 0.333 reads 33%.
    scaleBtn->setText(QString::number(qRound(scale * 100)) + QLatin1Char('%'));
}

void ImageToolBar::setRestoreBtnVisible(bool visible)
{
    restoreBtn->setVisible(visible);
    adaptBtn->setVisible(!visible);
}

void ImageToolBar::setAuthority(bool authority)
{
    // Those that this bar lacks are null and skipped. saveBtn is not in the list, so its own state
    // doesn't change here.
    const QList<QAbstractButton *> buttons{
        adaptBtn, restoreBtn, scaleBtn, rotateBtn, switchBtn, leftSwitchBtn, rightSwitchBtn};
    for (QAbstractButton *button : buttons) {
        if (button)
            button->setEnabled(authority);
    }
}
