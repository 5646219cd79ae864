#pragma once

#include <QComboBox>

// A combo box for the bars of shared windows.
class ComboBoxInRoom : public QComboBox
{
    Q_OBJECT

public:
    // popupOnTop: its list also covers windows that stay on top of others.
    explicit ComboBoxInRoom(QWidget *parent, bool isEditable = false, bool popupOnTop = false);

    void setPopUpWidth(int width); // 0: as wide as the box
    void setPopupTop(bool above) { m_opensUpwards = above; } // for boxes at the lower edge of a window

    // From now on the current entry has Qt::CheckStateRole.
    void markCurrent();

    void showPopup() override;

protected:
    void paintEvent(QPaintEvent *event) override; // shortens a text that is too long

private:
    const bool m_isPopupOnTop;
    int m_popUpWidth = 0;
    bool m_opensUpwards = false;
};
