#include "boardsinclass.h"

const BoardInClass &BoardsInClass::at(const QString &board) const
{
    static const BoardInClass unknown;
    const auto known = m_boards.find(board);
    return known == m_boards.end() ? unknown : known->second;
}

int BoardsInClass::turnOf(const QString &board, int otherwise) const
{
    const int turn = at(board).turn;
    return turn == BoardInClass::NeverSeen ? otherwise : turn;
}

void BoardsInClass::forgetStrokes()
{
    for (auto &[name, board] : m_boards)
        board.isComplete = false;
}

QJsonObject BoardsInClass::turns() const
{
    QJsonObject turns;
    for (const auto &[name, board] : m_boards) {
        if (board.turn != BoardInClass::NeverSeen)
            turns.insert(name, board.turn);
    }
    return turns;
}

void BoardsInClass::addTurns(const QJsonObject &turns)
{
    for (auto turn = turns.begin(); turn != turns.end(); ++turn) {
        BoardInClass &board = m_boards[turn.key()];
        if (board.turn == BoardInClass::NeverSeen)
            board.turn = turn.value().toInt();
    }
}
