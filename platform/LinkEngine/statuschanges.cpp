/*
 * One global value that each object replaces and puts back at its end; nested ones must end in
 * reverse order.
 */
#include "statuschanges.h"

#include <utility>

static std::optional<StatusChanges::Fields> s_current;

StatusChanges::StatusChanges(std::optional<Fields> fields)
    : m_before(std::exchange(s_current, fields))
{ }

StatusChanges::~StatusChanges()
{
    s_current = m_before;
}

std::optional<StatusChanges::Fields> StatusChanges::current()
{
    return s_current;
}
