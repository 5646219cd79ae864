#pragma once

#include "classroommgr.h"
#include "coursewarehost.h"
#include "lostwork.h"

#include <LinkEngine/classroomsession.h>
#include <WebRelayEngine/fileuploadmanager.h>

#include <QJsonArray>
#include <QPointer>
#include <QWidget>

#include <memory>
#include <vector>

class BoardPalette;
class ClassBoard;
class ClassroomArea;
class CloudDiskPanel;
class ExtendedScreen;
class LeftPage;
class MainMenuBar;
class QMenu;
class Toast;
struct UnsavedBoard;

// The client's window: the class while the user is in it, else the way back.
class ClassroomWindow final : public QWidget
{
    Q_OBJECT

public:
    explicit ClassroomWindow(const ClassroomSession &session);
    ~ClassroomWindow() override;

    // The largest window in that room without margins around the classroom.
    static QSize sizeWithin(const QSize &room);

    const QJsonArray &files() const; // of the user's cloud disk
    void setFiles(const QJsonArray &files);

    void showNotice(const QString &text);

    void joinClass();
    void leaveClass();
    bool isInClass() const { return m_classRoomMgr.isClassroomOpened(); }
    bool mayLeave(); // asks when something would be lost
    bool isAskingToLeave() const { return m_leaveQuestion; }

    ClassroomArea *area() const { return m_area; }
    CoursewareHost &courseware() const { return *m_courseware; }
    IPptMgr *manager() const { return m_courseware->manager(); } // null without courseware
    ExtendedScreen *extendedScreen() const { return m_extendedScreen.get(); }

signals:
    void cloudDiskOpened();
    void studentRequested();
    void filesRequested();
    void boardSaved(const QString &path, const FileOrigin &origin); // see ClassBoard
    void closed();

protected:
    void resizeEvent(QResizeEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    bool focusNextPrevChild(bool next) override;
    void closeEvent(QCloseEvent *event) override;

private:
    void followClass();
    LostWork lostWith(const std::vector<UnsavedBoard> &boards) const; // and those boards
    int askToLeave(const LostWork &lost); // the button
    void showBoard(const QString &name);
    void updateAuthority();
    bool putAway();
    void makeWayFor(const QPoint &pressed); // on the screen
    void makeWayFor(const QWidget &window);
    void bringToolsBack();
    void arrangePanels();
    QPoint homeOfPalette() const;
    void unfoldPalette();
    void foldIdlePalette();
    bool canFoldPalette() const;
    bool isPaletteOverSeats() const;
    bool isPaletteHidingSeats() const; // they have no room beside it
    bool isFilled() const; // by the courseware, in full screen
    void closeCloudDisk();
    void toggleExtendedScreen(bool open);
    void offerTools(const QPoint &globalPos);
    void offerBoardsToClear(const QRect &button);
    bool mayClear(const QString &board, bool isAllInView); // asks when more would go than its user sees
    void offer(QMenu *menu, QWidget *panel, const QPoint &globalPos); // whose button opens it
    void withdrawOffers();
    bool closesOpenMenu();

    const ClassroomSession m_session;
    ClassRoomMgr m_classRoomMgr;
    MainMenuBar *m_menuBar;
    ClassroomArea *m_area;
    ClassBoard *m_board;
    BoardPalette *m_palette;
    CloudDiskPanel *m_cloudDisk;
    LeftPage *m_leftPage;
    Toast *m_toast;
    std::unique_ptr<CoursewareHost> m_courseware;
    std::unique_ptr<ExtendedScreen> m_extendedScreen; // null without courseware
    QPointer<QWidget> m_leaveQuestion;
    bool m_authority = false;
    bool m_hadAuthority = false; // as the line broke
    bool m_isInWindow = false; // the user's last press, but for those on the palette
    bool m_isPaletteAside = false; // by the seats, since it was in the way at its usual place
};
