#pragma once

#include "coursewareiteminfo.h"

#include <QList>
#include <QMap>
#include <QModelIndex>
#include <QPointer>
#include <QWidget>

class CoursewareListModel;
class SharingWidget;
class SharingWidgetMgr;

// The list behind the restore button: all open windows, and the files that wait to be opened. What a click,
// "extend all" and "shrink all" do is here; how the list looks is up to the derived class.
class CoursewareContainerBaseWidget : public QWidget
{
    Q_OBJECT

public:
    using PendingStatuses = QMap<QString, QByteArray>; // by file id

    CoursewareContainerBaseWidget(SharingWidgetMgr *manager, QWidget *parent);

    // Rebuilds the rows. Windows come in ascending z-order; the map stays the manager's and may be null.
    virtual void updateItems(QList<SharingWidget *> windows, PendingStatuses *pending);
    // Shrinks all when any window is shown, else extends all.
    virtual void toggleAllSharingWidgets();
    virtual void clickedItem(const QModelIndex &index);

    void keepOrder(QList<coursewareItemInfo> &rows) const; // of those that are listed
    void updateLaterItems(PendingStatuses *pending);
    const QList<coursewareItemInfo> &laterItems() const { return m_laterItems; }
    // Opens a waiting file. It leaves the lists of all members when it does; false: there is no room for it.
    bool openLaterItem(const coursewareItemInfo &item);

    void track(const QString &nextStep);

public slots:
    virtual void updataCheckState(SharingWidget *w, bool bMin);
    virtual void showAllSharingWidgts();
    virtual void hideAllSharingWidgets();

signals:
    void hoverIndexChanged(QModelIndex index);
    void extendAll();
    void shrinkAll();
    // The manager answers at once: the waiting files are read anew when the call returns.
    void needUpdate();
    void showTips(QString msg);

protected:
    using Windows = QList<QPointer<SharingWidget>>; // top-most first; windows close while they stand here

    bool eventFilter(QObject *watched, QEvent *event) override;

    virtual void fitRows(int rowCount) = 0;
    virtual void enableControls(bool extend, bool shrink) = 0;
    virtual void repaintRows() = 0;

    CoursewareListModel *m_model = nullptr; // made by the derived class
    bool m_itemClicked = false; // the list hides because something was chosen

private:
    void raiseAbove(const Windows &lower, const Windows &upper);
    void openLaterItems();

    SharingWidgetMgr *const m_manager;
    Windows m_minimisedWindows;
    Windows m_shownWindows;
    QList<coursewareItemInfo> m_laterItems; // by file name
};
