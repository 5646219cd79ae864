#pragma once

#include "currentvalue.h"

// What is drawn travels in pieces, but who comes later needs only the whole. While such an object lives, a
// record that this member sends to a board channel takes the place of all that he has sent there and that
// begin with the same bytes, so many of them. 0: the record is no such one.
class WholeRecord final : public CurrentValue<WholeRecord, int>
{
    using CurrentValue::CurrentValue;
};
