#pragma once

#include <KvoWidgets/comboboxinroom.h>

#include <QPushButton>
#include <QStyledItemDelegate>

// Shows the current entry with its picture, shortened to what fits.
class ElidedComboBox final : public ComboBoxInRoom
{
    Q_OBJECT

public:
    explicit ElidedComboBox(QWidget *parent);

protected:
    void paintEvent(QPaintEvent *event) override;
};

// Draws the list of such a box: picture, name, and a mark on the current one.
class CustomComboBoxDelegate final : public QStyledItemDelegate
{
    Q_OBJECT

public:
    using QStyledItemDelegate::QStyledItemDelegate;

    void paint(
        QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const override;
};

// Stands for one casting device. A green dot marks the one that is shown.
class TabButton final : public QPushButton
{
    Q_OBJECT

public:
    TabButton(int type, QWidget *parent); // KvoAirPlayerSenderConnectionInfo::type

    void setCheckedIcon(bool checked); // with the picture that goes with it

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    const int m_type;
};
