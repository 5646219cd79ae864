#pragma once

class QString;
class SharingWidget;
class WindowStack;
class WindowSurroundings;
enum class CourseWareOP;
enum class CourseWareType;
enum class PlayerOP;

// Spoken commands. Most look for the top-most window of a kind and do there what a click would do.
class Assistant final
{
public:
    Assistant(const WindowStack &windows, WindowSurroundings *classroom);

    // errorMsg stays as it was when there is nothing to say.
    void onControlCourseware(CourseWareOP op, CourseWareType type, bool &suc, QString &errorMsg);
    void onControlCoursewareTurnPage(
        CourseWareOP op, CourseWareType type, int pageNum, bool &suc, QString &errorMsg);
    void onControlPptStep(bool forward, bool &suc, QString &errorMsg);
    void onControlPlayer(PlayerOP op, CourseWareType type, bool &suc, QString &errorMsg);

private:
    SharingWidget *findWidgetByType(CourseWareType type, bool withMedia, bool withMinimised) const;
    SharingWidget *findAvFile(bool withMinimised) const;

    // False: the member may not.
    bool unfold(SharingWidget *window) const; // a minimised one
    bool showInFullScreen(SharingWidget *window) const;
    bool restore(SharingWidget *window) const;
    bool restoreAll() const;
    template <class Test, class Act>
    bool forAll(Test test, Act act) const;

    const WindowStack &m_windows;
    WindowSurroundings *const m_classroom;
};
