/*
 * Works out, from a member's role and the states before and now, which page he sees and which tip
 * goes with it. It changes nothing itself, and the first rule that fits wins.
 */
#include "MultWebShare/practiceview.h"

PracticeView PracticeView::of(const Member &member, int state, int stateBefore)
{
    if (member.isOpener)
        return {state == None || member.isShown ? OwnForClass : Watched, NoTip};
    if (state == None)
        return {Watched, WatchingTeacher};
    if (member.onlyWatches)
        return {Watched, NoTip};

    const bool wasPractising = isPractising(stateBefore);
    if (isPractising(state)) {
        const Tip tip = wasPractising ? NoTip : MayOperate;
        if (member.isShown)
            return {OwnForClass, tip};
        return member.teaches ? PracticeView{Watched, NoTip} : PracticeView{Own, tip};
    }
    if (member.isShown)
        return {OwnForClass, wasPractising ? PracticeEnded : NoTip};
    // From state 1 to 2 the tip is PracticeEnded; a window new here gets WatchingTeacher.
    return {Watched,
        wasPractising                ? PracticeEnded
            : stateBefore == Unknown ? WatchingTeacher
                                     : WatchingOther};
}
