#pragma once

#include <KvoUtils/buttonrestorecourseware.h>

#include <QPointer>

// How many windows are open, and a picture of the topmost one. So that it covers none of them it lies on a
// shelf; only without one at the lower left, where the courseware manager puts it.
class RestoreButton final : public ButtonRestoreCourseware
{
    Q_OBJECT

public:
    static constexpr int Size = 56;

    explicit RestoreButton(QWidget *classroom);

    // Only who may use it sees it. Minimised windows fly there all the same.
    void setAuthority(bool authority) override;
    void setButtonVisible(bool visible) override;
    bool isButtonVisible() const override { return m_isWanted; }
    void moveButton(const QPoint &position) override;
    void setShelf(const QRect &shelf); // at its left end; empty: there is none
    void setCoursewareCount(int count) override;
    int coursewareCount() const { return m_count; }
    void setCoursewareIcon(const QString &iconPath, const QPixmap &thumbnail) override;
    void setPopupWidget(QWidget *popup) override { m_popup = popup; }
    void onPopupShown() override;
    QPoint dockItemGlobalPos(const QString &dockItemId) const override;

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    void place();

    bool m_hasAuthority = true;
    bool m_isWanted = false;
    QPoint m_usualPlace;
    QRect m_shelf;
    int m_count = 0;
    QIcon m_courseware;
    QPixmap m_thumbnail;
    QPointer<QWidget> m_popup;
};
