/*
 * Makes the facts of a received status readable through static calls while a ReceivedStatus object
 * lives.
 */
#include "receivedstatus.h"

#include <utility>

ReceivedStatus::Facts ReceivedStatus::s_current;

// The facts before are saved here and restored by the destructor, so nested objects must end in
// reverse order.
ReceivedStatus::ReceivedStatus(qint64 age, bool isFromOtherClient)
    : m_before(std::exchange(s_current, {age, isFromOtherClient}))
{ }

ReceivedStatus::~ReceivedStatus()
{
    s_current = m_before;
}

qint64 ReceivedStatus::age()
{
    return s_current.age;
}

bool ReceivedStatus::isFromOtherClient()
{
    return s_current.isFromOtherClient;
}
