#pragma once

#include <QObject>
#include <QString>

#include <memory>

class QKeyEvent;
class SharingWidget;
class SharingWidgetMgr;
class WindowPopup;
class WindowStack;

// In full screen the windows fill the classroom as tabs of the manager, all but the minimised ones, and the
// bar at its left chooses between them. Otherwise there are no tabs, and the windows float.
class FullScreen final : public QObject
{
    Q_OBJECT

public:
    FullScreen(SharingWidgetMgr *manager, const WindowStack &windows);
    ~FullScreen() override;

    bool isOn() const { return m_isOn; }
    void setOn(bool on);
    void showAsTabs(); // all windows
    void letFloat();

    // --- One window

    void add(SharingWidget *window); // a new one, or one that is no longer minimised
    void remove(SharingWidget *window);
    void setCurrentPage(SharingWidget *window);
    void setMaxZIndexWidgetAsCurrent();

    // --- The bar

    void updateTabWidgetText(SharingWidget *window); // it has another name
    QWidget *getPopupWidget() const; // the list of tabs, for the windows' title bars
    void updateTabBar();
    void showHideTabbar();
    void setTabImage(int index, const QString &svgPath);
    QString getTabShowName(const QString &name) const;

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void addTab(SharingWidget *window);
    int placeOf(const SharingWidget *window) const; // of its tab
    void setStyleSheet(const QString &sheet);
    int tabsWidth() const; // that they cover at the left of a window; 0 without them
    void updatePopupWidget();
    bool switchTab(const QKeyEvent &event); // false: the key is for something else
    void onTabClicked(int index);
    void onTabCloseRequested(int index);

    SharingWidgetMgr *const m_manager;
    const WindowStack &m_windows;
    const std::unique_ptr<WindowPopup> m_popupWidget;
    QString m_baseStyleSheet; // the form's
    bool m_isOn = false;
};
