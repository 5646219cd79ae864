#pragma once

#include <QObject>

enum class CourseWareOP {
    Close = 1,
    CloseAll,
    Minimize,
    MinimizeAll,
    FullScreen,
    FullScreenAll,
    Restore,
    RestoreAll,
    TurnToPage,
    FirstPage,
    LastPage,
    NextPage,
    PreviousPage,
};

// Which window a command means.
enum class CourseWareType { Any, Document, Slides, Pdf, Word, Epub, Audio, Video };

enum class PlayerOP { Play = 1, Pause, Close, CloseAll, Minimize, FullScreen, Restore };

// For the window that screens are cast to.
enum class MirrorOP {
    Close = 2,
    FullScreen,
    Minimize,
    Restore,
    OpenSettings,
    CloseSettings,
    ShareSound,
    PlaySound,
    OpenSenderList = 11,
    CloseSenderList,
    NextSender,
    PreviousSender,
    ShowCode,
    HideCode,
    AllowAll,
    AllowWithWindow,
};

// Spoken commands for the windows of a class. Whoever carries one out answers through the references before
// the signal returns: emit and connect on the GUI thread only, and set both before.
class AISignals final : public QObject
{
    Q_OBJECT

public:
    static AISignals &instance();

signals:
    void controlCourseware(CourseWareOP op, CourseWareType type, bool &suc, QString &errorMsg);
    void controlCoursewareTurnPage(
        CourseWareOP op, CourseWareType type, int pageNum, bool &suc, QString &errorMsg);
    void controlPptStep(bool forward, bool &suc, QString &errorMsg);
    void controlPlayer(PlayerOP op, CourseWareType type, bool &suc, QString &errorMsg);

    void controlBrowser(bool open, bool &suc, QString &errorMsg);
    void controlMultWebShare(bool open, bool &suc, QString &errorMsg);
    void controlPhysical(bool open, bool &suc, QString &errorMsg);
    void controlChemistry(bool open, bool &suc, QString &errorMsg);
    void controlLMS(bool open, bool &suc, QString &errorMsg);
    void controlCodeEditor(bool open, bool &suc, QString &errorMsg);

    void controlMirror(MirrorOP op, bool &suc, QString &errorMsg);
    void controlTurnToMirror(MirrorOP op, bool &suc, QString &errorMsg);
    void controlMirrorFullScreen(bool on, bool &suc, QString &errorMsg);
    void controlMirrorSettings(MirrorOP op, bool on, bool &suc, QString &errorMsg);

    // A tool window was opened or closed.
    void toolStatus(const QString &tool, bool open);

private:
    AISignals() = default;
};
