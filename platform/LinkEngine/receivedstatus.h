#pragma once

#include "currentvalue.h"

struct ReceivedStatusFacts
{
    qint64 age = 0;
    bool isFromOtherClient = false;
};

// While the Model reports a window status, and nothing opens a box, this tells more of it.
class ReceivedStatus final : public CurrentValue<ReceivedStatus, ReceivedStatusFacts>
{
    using CurrentValue::CurrentValue;

public:
    // ms since it was sent: what the class had kept for a newcomer may be old. 0 outside of a report.
    static qint64 age() { return current().age; }
    // Of this user: he takes part with two computers.
    static bool isFromOtherClient() { return current().isFromOtherClient; }
};
