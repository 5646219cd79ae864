/*
 * A combo box that places and sizes its own list and shortens its text when painted. The base
 * class opens the list first, and showPopup() then corrects its geometry.
 */
#include "comboboxinroom.h"

#include <QAbstractItemView>
#include <QScreen>
#include <QStylePainter>

ComboBoxInRoom::ComboBoxInRoom(QWidget *parent, bool isEditable, bool popupOnTop)
    : QComboBox(parent)
    , m_isPopupOnTop(popupOnTop)
{
    setEditable(isEditable);
    if (!isEditable)
        setFocusPolicy(Qt::NoFocus); // else the next letters choose another entry, and aren't written
}

void ComboBoxInRoom::setPopUpWidth(int width)
{
    m_popUpWidth = width;
}

void ComboBoxInRoom::markCurrent()
{
    const auto mark = [this](int current) {
        // Every row is written, which also clears the mark of the one before.
        for (int row = 0; row < count(); ++row)
            setItemData(row, row == current ? QVariant(Qt::Checked) : QVariant(), Qt::CheckStateRole);
    };
    connect(this, qOverload<int>(&QComboBox::currentIndexChanged), this, mark);
    mark(currentIndex());
}

void ComboBoxInRoom::showPopup()
{
    QWidget *list = view()->window();
    // Set before the list is shown, as changing a window's flags hides it. The comparison keeps
    // the flag off the window that holds the box.
    if (m_isPopupOnTop && list != window())
        list->setWindowFlag(Qt::WindowStaysOnTopHint);

    QComboBox::showPopup();
    // Only now does the list have its height. With the box at y = 300 and a list of 400, -100 is
    // raised to the top of the screen.
    if (m_opensUpwards)
        list->move(
            list->x(), qMax(screen()->availableGeometry().top(), mapToGlobal({}).y() - list->height()));

    if (m_popUpWidth <= 0 || count() == 0)
        return;
    // Centred over the box, which stands between the buttons that the list covers too.
    const QRect area = screen()->availableGeometry();
    QRect place = list->geometry();
    // A box of 100 at x = 500 with a list of 200 gives 450.
    const int left = mapToGlobal(QPoint()).x() + (width() - m_popUpWidth) / 2;
    place.setWidth(m_popUpWidth);
    // The inner qMax keeps the upper bound from falling below the lower one when the list is wider
    // than the screen; it then starts at the left edge.
    place.moveLeft(qBound(area.left(), left, qMax(area.left(), area.right() - m_popUpWidth)));
    list->setGeometry(place);
}

void ComboBoxInRoom::paintEvent(QPaintEvent *)
{
    QStylePainter painter(this);
    QStyleOptionComboBox option;
    initStyleOption(&option);
    painter.drawComplexControl(QStyle::CC_ComboBox, option);
    const QRect text
        = style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, this);
    option.currentText = fontMetrics().elidedText(option.currentText, Qt::ElideRight, text.width() - 2);
    painter.drawControl(QStyle::CE_ComboBoxLabel, option);
}
