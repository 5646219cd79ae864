/*
 * Remembers the state of boards by name; asking at() for an unknown one yields defaults and adds
 * nothing.
 */
#include "boardsinclass.h"

const BoardInClass &BoardsInClass::at(const QString &board) const
{
    static const BoardInClass unknown;
    const auto known = m_boards.find(board);
    return known == m_boards.end() ? unknown : known->second;
}

void BoardsInClass::forgetStrokes()
{
    for (auto &[name, board] : m_boards)
        board.isComplete = false;
}
