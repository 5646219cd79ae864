/*
 * Builds a frameless dialog from a themed style sheet, a title bar and the layout that a subclass
 * hands to setContent(). A Movable replaces the frame for dragging, and a PlaceKeeper guards the
 * position while the dialog is being shown. The event handlers keep it usable while it blocks
 * other windows: it enables itself again and takes the activation back from its parent's window.
 * For the latter, event() records in m_isBlocked whether a further dialog blocks this one, and
 * eventFilter() reads it.
 */
#include "titleddialog.h"

#include "movable.h"
#include "placekeeper.h"

#include <KvoTouchSupport/kvogesture.h>

#include <QEvent>
#include <QHBoxLayout>
#include <QLabel>
#include <QPainterPath>
#include <QToolButton>

namespace {

constexpr int CornerRadius = 6;

struct Colors
{
    const char *background, *border, *title, *text, *button, *buttonHover, *closeIcon;
};

// TitledDialog::Theme is the index, so the rows must keep the order of that enum: Classroom first,
// then Light.
constexpr Colors ThemeColors[] = {
    {"#2F2F2F", "#4D4D4D", "#C8C8C8", "#F0F0F0", "#4A4A4A", "#5A5A5A", "close_dark"},
    {"#FFFFFF", "#D0D0D0", "#666666", "#222222", "#ECECEC", "#DEDEDE", "close_light"},
};

QString styleSheetOf(TitledDialog::Theme theme)
{
    const Colors &colors = ThemeColors[theme];
    // The first arg() fills %1 to %7 in the order of the members of Colors, and the radius goes to
    // the lowest number left, %8. One more colour would have to move the radius on.
    return QStringLiteral(
        "TitledDialog { background: %1; border: 1px solid %2; border-radius: %8px; }"
        "QLabel { color: %4; font-size: 14px; background: transparent; }"
        "QLabel#title { color: %3; font-size: 12px; }"
        "QToolButton { border: none; padding: 0; image: url(:/widgets/images/%7.svg); }"
        "QToolButton:hover { background: %6; border-radius: 3px; }"
        "QPushButton { color: %4; background: %5; border: none; border-radius: 4px; font-size: 13px;"
        " min-width: 76px; height: 30px; padding: 0 8px; }"
        "QPushButton:hover { background: %6; }"
        "QPushButton:default { color: white; background: #2D7FF0; }"
        "QPushButton:default:hover { background: #4A93F7; }"
        "QPushButton:disabled { color: %3; background: %5; }"
        "QLineEdit, QComboBox { color: %4; background: %5; border: none; border-radius: 4px; font-size: 13px;"
        " height: 30px; padding: 0 8px; }"
        "QComboBox:disabled { color: %3; }"
        "QComboBox::drop-down { border: none; width: 24px; }"
        "QComboBox::down-arrow { image: url(:/SharingWidget/images/SharingWidget/drop.svg); width: 12px; "
        "height: 12px; }"
        "QComboBox QAbstractItemView { color: %4; background: %1; border: 1px solid %2; }")
        .arg(colors.background, colors.border, colors.title, colors.text, colors.button, colors.buttonHover,
            colors.closeIcon)
        .arg(CornerRadius);
}

} // namespace

TitledDialog::TitledDialog(QWidget *parent, Theme theme, const QString &title, Qt::WindowFlags flags)
    : QDialog(parent, flags | Qt::Dialog | Qt::FramelessWindowHint)
    , m_title(new QLabel(this))
    , m_layout(new QVBoxLayout(this))
{
    setStyleSheet(styleSheetOf(theme));
    // As a child of the dialog it is deleted with it.
    new Movable(this, Movable::MoveByContent);

    m_title->setObjectName(QStringLiteral("title"));
    m_title->setTextFormat(Qt::PlainText);
    setTitleText(title);
    auto *close = new QToolButton(this);
    close->setFixedSize(20, 20);
    close->setFocusPolicy(Qt::NoFocus);
    // Calls the virtual method, so that a subclass can do something else than reject.
    connect(close, &QToolButton::clicked, this, [this] { closePressed(); });

    auto *bar = new QHBoxLayout;
    bar->setContentsMargins(12, 8, 8, 4);
    bar->addWidget(m_title);
    bar->addStretch();
    bar->addWidget(close);
    // One pixel on each side leaves the style sheet's border visible.
    m_layout->setContentsMargins(1, 1, 1, 1);
    m_layout->setSpacing(0);
    // The dialog follows its content whenever that grows or shrinks, and the user can't resize it.
    m_layout->setSizeConstraint(QLayout::SetFixedSize);
    m_layout->addLayout(bar);
}

int TitledDialog::exec()
{
    // Should the dialog be deleted while letLinesEnd() runs, no member may be touched any more,
    // and the caller gets the answer of a dismissed dialog.
    const QPointer<TitledDialog> self(this);
    KvoGesture::instance()->letLinesEnd();
    return self ? QDialog::exec() : Rejected;
}

void TitledDialog::setTitleText(const QString &title)
{
    setWindowTitle(title);
    m_title->setText(title);
}

void TitledDialog::setContent(QLayout *content)
{
    m_layout->addLayout(content);
}

bool TitledDialog::event(QEvent *event)
{
    if (event->type() == QEvent::WindowBlocked || event->type() == QEvent::WindowUnblocked)
        m_isBlocked = event->type() == QEvent::WindowBlocked;
    return QDialog::event(event);
}

void TitledDialog::showEvent(QShowEvent *event)
{
    QDialog::showEvent(event);
    // The native window doesn't exist yet in the constructor. The widget gets its show event
    // before the native window gets its own, so the keeper is in time to note the place. It
    // belongs to that window: if Qt makes a new one, the pointer is null and the next show adds
    // another keeper.
    if (!m_placeKeeper)
        m_placeKeeper = new PlaceKeeper(windowHandle());
    // Repeating this at each show does no harm, as Qt keeps a filter only once per object.
    if (parentWidget())
        parentWidget()->window()->installEventFilter(this);
}

// A window may be disabled while it asks something: else nobody could answer any more.
void TitledDialog::changeEvent(QEvent *event)
{
    QDialog::changeEvent(event);
    // This sends another EnabledChange, but isEnabled() is true by then, so it ends there.
    if (event->type() == QEvent::EnabledChange && !isEnabled())
        setEnabled(true);
}

// A press beside it leaves the keys to the window behind. Qt hands them back only to dialogs that block all
// windows. A dialog that blocks this one, too, has them: both would take them from each other without end.
bool TitledDialog::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::WindowActivate && isVisible() && windowModality() == Qt::WindowModal
        && !m_isBlocked)
        activateWindow();
    return QDialog::eventFilter(watched, event);
}

void TitledDialog::resizeEvent(QResizeEvent *event)
{
    QDialog::resizeEvent(event);
    // The mask depends on the size and has to be made anew each time. Without it the corners
    // outside the style sheet's rounded border would still belong to the window.
    QPainterPath outline;
    outline.addRoundedRect(rect(), CornerRadius, CornerRadius);
    setMask(QRegion(outline.toFillPolygon().toPolygon()));
}
