#pragma once

#include <QMap>
#include <QObject>
#include <QPointer>
#include <QTimer>

class ButtonRestoreCourseware;
class ClassroomInterface;
class CoursewareContainerBaseWidget;
class SharingWidget;
class SharingWidgetMgr;
class WindowStack;

// Where windows are while they are minimised: the client's restore button, and the list behind it of all
// windows and of the files that wait to be opened.
class Dock final : public QObject
{
    Q_OBJECT

public:
    Dock(SharingWidgetMgr *manager, const WindowStack &windows);

    void setUp(ClassroomInterface *classroom, ButtonRestoreCourseware *button);
    void setAuthority(bool authority);
    void updateRestoreBtn();
    void adjustRestorButtonPosition();

    // --- All windows together

    bool isAllMinimized() const { return m_allMinimized; }
    void setAllMinimized(bool minimized, bool withoutAnimation, bool animateEach);
    void toggleAllSharingWidgets(); // for all members

    // --- One window, as the client's dock asks for it

    void clickCoursewareBtn(const QString &fileId);
    void triggeredOnShow(const QString &fileId, bool show);
    void minMirrorWidget();
    void minmizeAnimation(SharingWidget *window, bool isLocal); // isLocal: no other member and no list asked
    void tabletMinimizeAnimation(SharingWidget *window, bool isLocal);

    // --- What others say of files that have no window here yet: whether it is minimised, or the file waits

    void keepExtensionStatus(const QString &fileId, const QByteArray &status);
    QByteArray takeExtensionStatus(const QString &fileId); // empty: none
    void forgetExtensionStatuses();

private:
    bool circleBarInClassroom() const;
    bool canShowRestoreButton() const;
    int coursewareCount() const; // windows and files that wait to be opened
    void updateRestoreIcon();

    void onRestoreButtonClicked();
    void refreshCoursewareList(); // when it is shown
    void hideCoursewareList();

    bool canFlyToButton() const;
    QRect flightTarget(const QString &dockItemId) const;
    void flyAllToButton();

    SharingWidgetMgr *const m_manager;
    const WindowStack &m_windows;
    QPointer<ClassroomInterface> m_classroom;
    QPointer<ButtonRestoreCourseware> m_restoreButton;
    QPointer<CoursewareContainerBaseWidget> m_coursewareList;
    QMap<QString, QByteArray> m_pendingExtensionStatus; // by file id
    QTimer m_refreshTimer; // updates the button's icon and the list once for all changes of a moment
    bool m_allMinimized = false;
};
