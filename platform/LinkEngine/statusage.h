#pragma once

#include "currentvalue.h"

// How long ago a window status was sent that the Model reports, in ms: what the class had kept for a newcomer
// may be old. Holds while nothing opens a box; 0 outside of a report.
class StatusAge final : public CurrentValue<StatusAge, qint64>
{
    using CurrentValue::CurrentValue;
};
