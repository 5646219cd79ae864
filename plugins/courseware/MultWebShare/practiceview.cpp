#include "MultWebShare/practiceview.h"

PracticeView PracticeView::of(const Member &member, int state, int stateBefore)
{
    const bool wasPractising = isPractising(stateBefore);
    if (isPractising(state)) {
        const Tip tip = wasPractising ? NoTip : MayOperate;
        if (member.onlyWatches)
            return {Watched, NoTip};
        if (member.isShown && !member.isOpener)
            return {OwnForClass, tip};
        return member.isTeacher || member.isOpener ? PracticeView{Watched, NoTip} : PracticeView{Own, tip};
    }
    if (state == None)
        return {Watched, WatchingTeacher};
    if (member.onlyWatches)
        return {Watched, NoTip};
    if (member.isShown && member.isStudent)
        return {OwnForClass, wasPractising ? PracticeEnded : NoTip};
    return {Watched, wasPractising ? PracticeEnded : WatchingOther};
}
