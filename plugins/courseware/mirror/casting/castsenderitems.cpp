/*
 * Paints the pieces of a device chooser: the closed box, the rows of its list, and a button for
 * one device. The box and the delegate both take the picture from an item's decoration role, and
 * the delegate also reads the check state for its mark, so the model must carry these roles. The
 * button draws from its own state instead: the type given at construction selects the picture, and
 * being checked adds the dot.
 */
#include "castsenderitems.h"

#include <QPainter>
#include <QStylePainter>

namespace {

constexpr int ListRowHeight = 24;
constexpr int ListPicture = 18;
constexpr int ListMark = 13;
constexpr int ListMarkFromRight = 23;
constexpr int TextGap = 5;
constexpr int ListTextMargins = 30; // without them the text is shortened
constexpr int DotSize = 4;
constexpr int DotLeft = 8;

void paintIcon(QPainter *painter, const QIcon &icon, const QRect &place)
{
    // Painted in the On state, so an icon with separate pictures for on and off shows the one for
    // on.
    icon.paint(painter, place, Qt::AlignVCenter | Qt::AlignLeft, QIcon::Normal, QIcon::On);
}

} // namespace

// --- ElidedComboBox

ElidedComboBox::ElidedComboBox(QWidget *parent)
    : ComboBoxInRoom(parent, false, false)
{ }

void ElidedComboBox::paintEvent(QPaintEvent *)
{
    QStyleOptionComboBox option;
    initStyleOption(&option);
    QStylePainter painter(this);
    // This draws the frame and the arrow but no label; the picture and the text follow by hand,
    // which is what allows shortening.
    painter.drawComplexControl(QStyle::CC_ComboBox, option);

    QRect text = style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, this);
    // Without a current entry this is a null icon, and the text keeps the whole field.
    const auto icon = currentData(Qt::DecorationRole).value<QIcon>();
    if (!icon.isNull()) {
        const QRect picture(text.topLeft(), QSize(text.height(), text.height()));
        paintIcon(&painter, icon, picture);
        // right() is the last pixel inside: a picture 20 wide at x 0 ends at 19, so the text
        // starts at 24. Its width shrinks too, and the shortening below counts on that.
        text.setLeft(picture.right() + TextGap);
    }
    painter.drawText(
        text, Qt::AlignVCenter, fontMetrics().elidedText(currentText(), Qt::ElideRight, text.width()));
}

// --- CustomComboBoxDelegate

void CustomComboBoxDelegate::paint(
    QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    // The view uses this painter for other rows too, so the pen set below must not outlive this
    // call.
    painter->save();
    const QRect row = option.rect;
    const QRect picture(row.topLeft() + QPoint(5, 3), QSize(ListPicture, ListPicture));
    paintIcon(painter, index.data(Qt::DecorationRole).value<QIcon>(), picture);

    const QString name = painter->fontMetrics().elidedText(
        index.data().toString(), Qt::ElideRight, row.width() - ListTextMargins);
    painter->setPen(QColor(0xC3, 0xC3, 0xC3));
    // In a row that starts at x 0 the picture covers 5 to 22, and the name starts at 27.
    painter->drawText(row.adjusted(picture.right() + TextGap - row.left(), 0, 0, 0),
        Qt::AlignVCenter | Qt::AlignLeft, name);

    // An item without a check state gives false here, hence no mark.
    if (index.data(Qt::CheckStateRole).toBool()) {
        // In a row 200 wide right() is 199, so the mark covers x 176 to 188.
        const QPoint corner(row.right() - ListMarkFromRight, row.top() + 5);
        paintIcon(
            painter, QIcon(QStringLiteral(":/mirror/checked.svg")), QRect(corner, QSize(ListMark, ListMark)));
    }
    painter->restore();
}

QSize CustomComboBoxDelegate::sizeHint(const QStyleOptionViewItem &option, const QModelIndex &) const
{
    // The height leaves 3 pixels above and below the picture: 3 + 18 + 3 = 24.
    return {option.rect.width(), ListRowHeight};
}

// --- TabButton

TabButton::TabButton(int type, QWidget *parent)
    : QPushButton(parent)
    , m_type(type)
{
    // setChecked has no effect on a button that is not checkable.
    setCheckable(true);
}

void TabButton::setCheckedIcon(bool checked)
{
    static constexpr const char *Kinds[] = {"zembra", "apple", "tv"};
    // Set before the type is looked at, so a type without a picture still gets its dot from
    // paintEvent.
    setChecked(checked);
    if (m_type < 0 || m_type > 2)
        return;
    setIcon(QIcon(QStringLiteral(":/mirror/%1_mirror_%2.svg")
                      .arg(QLatin1String(Kinds[m_type]),
                          isChecked() ? QStringLiteral("checked") : QStringLiteral("normal"))));
}

void TabButton::paintEvent(QPaintEvent *event)
{
    // The button is painted first, else it would cover the dot.
    QPushButton::paintEvent(event);
    if (!isChecked())
        return;
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(0x29, 0xC3, 0x5A));
    painter.drawEllipse(DotLeft, (height() - DotSize) / 2, DotSize, DotSize);
}
