#pragma once

#include <QPixmap>
#include <QPushButton>

// The client's button that stands for all open courseware and, when pressed, shows their list.
class ButtonRestoreCourseware : public QPushButton
{
    Q_OBJECT

public:
    using QPushButton::QPushButton;

    virtual void setAuthority(bool authority) = 0;
    virtual void setButtonVisible(bool visible) = 0;
    virtual bool isButtonVisible() const = 0;

    // Top left corner in classroom coordinates.
    virtual void moveButton(const QPoint &position) = 0;

    // Open windows and files that wait to be opened.
    virtual void setCoursewareCount(int count) = 0;
    virtual void setCoursewareIcon(const QString &iconPath, const QPixmap &thumbnail) = 0;

    // The list belongs to the caller; the button places it whenever it was shown.
    virtual void setPopupWidget(QWidget *popup) = 0;
    virtual void onPopupShown() = 0;

    // Global end point of a minimise animation; an empty id means the button itself.
    virtual QPoint dockItemGlobalPos(const QString &dockItemId) const = 0;
};
