#pragma once

#include <QtGlobal>

// What is drawn travels in pieces, but who comes later needs only the whole. While such an object lives, a
// record that this member sends to a board channel takes the place of all that he has sent there and that
// begin with the same bytes, so many of them. For the GUI thread.
class WholeRecord final
{
public:
    explicit WholeRecord(int keySize);
    ~WholeRecord();
    static int keySize(); // 0: the record is no such one

private:
    Q_DISABLE_COPY(WholeRecord)

    const int m_before;
};
