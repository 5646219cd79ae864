#pragma once

#include <KvoUtils/buttonrestorecourseware.h>

#include <QPointer>

// The button at the lower left: how many windows are open, and a picture of the topmost one.
class RestoreButton final : public ButtonRestoreCourseware
{
    Q_OBJECT

public:
    explicit RestoreButton(QWidget *classroom);

    void setAuthority(bool authority) override { setEnabled(authority); }
    void setButtonVisible(bool visible) override { setVisible(visible); }
    bool isButtonVisible() const override { return !isHidden(); }
    void moveButton(const QPoint &position) override { move(position); }
    void setCoursewareCount(int count) override;
    int coursewareCount() const { return m_count; }
    void setCoursewareIcon(const QString &iconPath, const QPixmap &thumbnail) override;
    void setPopupWidget(QWidget *popup) override { m_popup = popup; }
    void onPopupShown() override;
    QPoint dockItemGlobalPos(const QString &dockItemId) const override;

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    int m_count = 0;
    QIcon m_courseware;
    QPixmap m_thumbnail;
    QPointer<QWidget> m_popup;
};
