#pragma once

#include <QObject>
#include <QPoint>
#include <QPointer>
#include <QRect>
#include <QString>

class H5PptWidget;
class QGraphicsView;
class SharingWidget;
struct DeckVideo;

// The classroom around a window, as the window knows it. In a class the manager is it. As it stands here it
// is an empty room, 1280 wide, in which a window can be tried alone.
class WindowSurroundings
{
public:
    virtual ~WindowSurroundings() = default;

    virtual bool isEClassroomMode() const { return false; }
    virtual bool hasAuthority() const { return true; } // as the class itself says
    virtual bool mayOperate() const { return true; } // else no message gets to the others
    virtual bool mayTell(SharingWidget &) const { return true; } // else nothing of this window does
    virtual SharingWidget *getSharingWidget(const QString & /*fileId*/) const { return nullptr; }
    // Pages and their editors belong together also while one of them is still awaited.
    virtual SharingWidget *findAlsoAwaited(const QString & /*fileId*/) const { return nullptr; }
    virtual bool isAwaited(SharingWidget *) const { return false; } // out of sight: the connection is lost
    virtual void showTips(const QString & /*text*/, QWidget * /*parent*/) { } // null: over the classroom

    // --- A new window

    virtual void setNewWidgetBasicInfo(SharingWidget *) { } // it becomes one of the open ones, still hidden
    virtual QPoint getWidgetInitPos() const { return {}; } // reference units
    virtual void showWidgetOnCreate(SharingWidget *window); // its content is ready
    virtual bool isOpenByPrePkgAndRemove(const QString & /*fileId*/) { return false; } // by a lesson package

    // Another one takes its place here, as if the class had sent it.
    virtual void openAnew(SharingWidget * /*window*/) { }

    // --- Place. Windows keep theirs in units of a classroom 1280 wide.

    virtual double scaleRatio() const { return 1; } // 0 before the classroom has a size
    virtual QPoint to1280(const QPoint &local) const { return local; }
    virtual QRect to1280(const QRect &local) const { return local; }
    virtual QPoint toReal(const QPoint &reference) const { return reference; }
    virtual QRect toReal(const QRect &reference) const { return reference; }
    int getClassroomTopOffSet() const { return 0; }
    virtual void moveSharingWidget(QWidget *window, bool animated); // to its area

    // --- Beside the others

    virtual bool isTopmost(const SharingWidget *) const { return true; }
    virtual void changeZIndexOfWidget(SharingWidget *window, uint zIndex);
    virtual void keepZIndexesLow() { } // before a status goes out
    virtual void refreshDisplay() { } // as the class has them, whatever this member has pressed to the front
    virtual bool getFullScreen() const { return false; } // of all windows
    virtual void setAllFullScreen(bool /*fullScreen*/) { }
    // Flies a picture of the window to the restore button. isLocal: no other member and no list asked for it.
    virtual void minmizeAnimation(SharingWidget *, bool /*isLocal*/) { }
    virtual void updateRestoreBtn() { }
    virtual void clickCoursewareBtn(const QString & /*fileId*/) { } // as the restore button's list does
    virtual QWidget *getPopupWidget() const { return nullptr; } // the list of tabs, for the title bars
    virtual void updateTabWidgetText(SharingWidget *) { } // it has another name

    // --- What windows open beside themselves

    virtual void openSlideVideo(const QString & /*fileId*/, const DeckVideo &) { }
    virtual void showPptWidgetNoteInfo(H5PptWidget *, bool /*needMove*/, QPoint) { }
    virtual void hidePptWidgetNoteInfo(H5PptWidget *) { }
    virtual void openEdaByWebShare(const QString & /*content*/) { } // a web application

    // --- Closing

    enum PageEnd { ClosedHere, ClosedByAnother, EndOfClass };
    virtual void closeEditorsOf(const SharingWidget & /*page*/, PageEnd) { } // before the page itself closes
    virtual void onCloseWidget(SharingWidget *, bool /*sendToMole*/) { }

    // --- Channels to the other members, and boards

    virtual void registerFootpath(const QString & /*name*/) { }
    virtual void unregisterFootpath(const QString & /*name*/) { }
    virtual void registerAntCave(const QString & /*name*/) { }
    virtual void unregisterAntCave(const QString & /*name*/) { }
    virtual void offerWhiteBoard(QGraphicsView *) { } // to the client's drawing tools

    // --- Extended screens

    virtual void manageExtendedWindow(SharingWidget *) { } // the client may close it from now on
    virtual void closeExtended(SharingWidget *) { } // asked for there: the client decides
};

Q_DECLARE_INTERFACE(WindowSurroundings, "quarnel.courseware.WindowSurroundings")

// Those that the object pool holds; an empty room when it holds none, or they have gone before the window.
class SurroundingsPointer final
{
public:
    SurroundingsPointer();

    WindowSurroundings *operator->() const;
    QObject *object() const { return m_object; } // null for the empty room

private:
    WindowSurroundings *const m_surroundings;
    const QPointer<QObject> m_object; // the same
};
