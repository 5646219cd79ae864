#pragma once

// What a member of a practice sees: his own page or that of another one.
struct PracticeView
{
    enum State { None = 0, Practising = 1, Paused = 2, PractisingAgain = 3 };
    enum Page {
        OwnForClass, // his own, which the others may watch
        Own,
        Watched, // that of the member who is shown
    };
    enum Tip { NoTip, WatchingTeacher, MayOperate, PracticeEnded, WatchingOther };

    struct Member // other than who has opened the window, on that device
    {
        bool isShown; // his page is the one that all watch
        bool isOpener; // on another device of his
        bool isTeacher;
        bool isStudent;
        bool onlyWatches; // an auditor or an assistant
    };

    static bool isPractising(int state) { return state == Practising || state == PractisingAgain; }
    static PracticeView of(const Member &member, int state, int stateBefore);

    Page page;
    Tip tip;
};
