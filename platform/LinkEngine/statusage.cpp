/*
 * Swaps one global age in and back out again, so nested objects restore theirs.
 */
#include "statusage.h"

#include <utility>

static qint64 s_age = 0;

StatusAge::StatusAge(qint64 age)
    : m_before(std::exchange(s_age, age))
{ }

StatusAge::~StatusAge()
{
    s_age = m_before;
}

qint64 StatusAge::current()
{
    return s_age;
}
