#include "castrole.h"

#include <algorithm>

CastRole castRoleOf(CastClient opener, CastClient local, const QVector<uchar> &othersOfOpener)
{
    if (opener.uid != local.uid)
        return CastRole::Watch;
    if (opener.clientId == local.clientId)
        return CastRole::Cast;
    // When he comes back with several clients at once, the lowest takes it.
    const bool isTaken = std::any_of(othersOfOpener.begin(), othersOfOpener.end(),
        [&](uchar other) { return other == opener.clientId || other < local.clientId; });
    return isTaken ? CastRole::Watch : CastRole::TakeOver;
}

uchar castModeAfter(uchar mode, uchar received, bool isSlaveClassroom)
{
    return isSlaveClassroom || mode == 0 ? received : mode;
}
