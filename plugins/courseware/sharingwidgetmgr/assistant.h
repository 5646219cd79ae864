#pragma once

#include <functional>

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

    void onControlCourseware(CourseWareOP op, CourseWareType type);
    void onControlCoursewareTurnPage(
        CourseWareOP op, CourseWareType type, int pageNum, bool &suc, QString &errorMsg);
    void onControlPptStep(bool forward);
    void onControlPlayer(PlayerOP op, CourseWareType type, bool &suc, QString &errorMsg);

private:
    SharingWidget *findWidgetByType(CourseWareType type, bool withMedia, bool withMinimised) const;
    SharingWidget *findAvFile(bool withMinimised) const;
    void showInFullScreen(SharingWidget *window);
    void restore(SharingWidget *window);
    void restoreAll();

    const WindowStack &m_windows;
    WindowSurroundings *const m_classroom;
};
