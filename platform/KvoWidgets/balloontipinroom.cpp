#include "balloontipinroom.h"

#include <QApplication>
#include <QScreen>
#include <QTimer>

#include <algorithm>

namespace {
constexpr int TopDistance = 48;
constexpr int SideDistances = 32; // together: with the shadow of a shared window
constexpr int LeastRoom = 160;
constexpr int Widest = 416; // longer texts have several lines

// All in the same coordinates.
QList<BalloonTipInRoom *> tipsIn(const QWidget *room)
{
    if (room)
        return room->findChildren<BalloonTipInRoom *>(QString(), Qt::FindDirectChildrenOnly);
    QList<BalloonTipInRoom *> tips;
    for (QWidget *window : QApplication::topLevelWidgets()) {
        if (auto *tip = qobject_cast<BalloonTipInRoom *>(window))
            tips += tip;
    }
    return tips;
}
} // namespace

BalloonTipInRoom::BalloonTipInRoom(QWidget *parent, int milliseconds)
    : QLabel(parent)
    , m_milliseconds(milliseconds)
{
    if (!parent)
        setWindowFlags(Qt::ToolTip);
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setAttribute(Qt::WA_ShowWithoutActivating);
    setAlignment(Qt::AlignCenter);
    setForegroundRole(
        QPalette::WindowText); // else it goes by the parent's background, and the colour by nothing
    setMaximumWidth(Widest);
    setStyleSheet(QStringLiteral("color: #F5F5F5; background: #E6141414; border: 1px solid #4D4D4D;"
                                 "border-radius: 4px; padding: 6px 14px; font-size: 12px;"));
    hide();
}

void BalloonTipInRoom::setText(const QString &text, Qt::TextFormat format, bool)
{
    if (const QWidget *parent = parentWidget())
        setMaximumWidth(qBound(LeastRoom, parent->width() - SideDistances, maximumWidth()));
    setTextFormat(format);
    QLabel::setText(text);
    setWordWrap(sizeHint().width() > maximumWidth());
    resize(wordWrap() ? QSize(maximumWidth(), heightForWidth(maximumWidth())) : sizeHint());
}

void BalloonTipInRoom::showEvent(QShowEvent *event)
{
    QLabel::showEvent(event);
    if (m_place)
        m_place();
    else if (const QWidget *parent = parentWidget())
        move((parent->width() - width()) / 2, qMin(TopDistance, qMax(0, parent->height() - height())));
    keepClearOfOthers();
    if (m_topmost)
        raise();

    if (m_milliseconds > 0) {
        constexpr int LetterMs = 50; // to notice it and read it
        QTimer::singleShot(qMax(m_milliseconds, text().size() * LetterMs), this, [this] {
            hide();
            deleteLater();
            emit signalHide();
        });
    }
}

// Those of the same text may lie over each other.
void BalloonTipInRoom::keepClearOfOthers()
{
    constexpr int Gap = 6;
    const QRect room = parentWidget() ? parentWidget()->rect() : screen()->availableGeometry();
    const QList<BalloonTipInRoom *> tips = tipsIn(parentWidget());
    // On the screen it stands at the lower edge of a window, wherever that is.
    const bool isLow = !parentWidget() || geometry().center().y() > room.center().y();
    QRect place = geometry();
    for (int i = 0; i < tips.size(); ++i) {
        const auto other = std::find_if(tips.begin(), tips.end(), [&](const BalloonTipInRoom *tip) {
            return tip != this && tip->isVisible() && tip->text() != text()
                && tip->geometry().intersects(place);
        });
        if (other == tips.end())
            break;
        place.moveTop(
            isLow ? (*other)->y() - Gap - place.height() : (*other)->y() + (*other)->height() + Gap);
    }
    if (room.contains(place))
        move(place.topLeft());
}
