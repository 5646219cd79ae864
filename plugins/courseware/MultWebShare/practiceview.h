#pragma once

// What a member of a practice sees: his own page or that of another one.
struct PracticeView
{
    enum State { None = 0, Practising = 1, Paused = 2, PractisingAgain = 3 };
    static constexpr int Unknown = -1; // the state before that of a window which is new here

    enum Page {
        OwnForClass, // his own, which the others may watch
        Own,
        Watched, // that of the member who is shown
    };
    enum Tip { NoTip, WatchingTeacher, MayOperate, PracticeEnded, WatchingOther };

    struct Member
    {
        bool isOpener; // on the device on which he has opened the window
        bool isShown; // all watch his page, on this of his devices
        bool teaches; // so he doesn't practise: a teacher, or the opener on another device
        bool onlyWatches; // an auditor or an assistant
    };

    static bool isPractising(int state) { return state == Practising || state == PractisingAgain; }
    static PracticeView of(const Member &member, int state, int stateBefore);

    Page page;
    Tip tip;
};
