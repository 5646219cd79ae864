/*
 * Each object sets the global key size and restores the former one when it ends.
 */
#include "wholerecord.h"

#include <utility>

static int s_keySize = 0;

WholeRecord::WholeRecord(int keySize)
    : m_before(std::exchange(s_keySize, keySize))
{ }

WholeRecord::~WholeRecord()
{
    s_keySize = m_before;
}

int WholeRecord::keySize()
{
    return s_keySize;
}
