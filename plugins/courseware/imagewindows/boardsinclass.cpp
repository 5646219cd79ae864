#include "boardsinclass.h"

int BoardsInClass::turnOf(const QString &board, int otherwise) const
{
    const auto known = m_boards.find(board);
    return known == m_boards.end() || known->second.turn == BoardInClass::NeverSeen ? otherwise
                                                                                    : known->second.turn;
}

QByteArray BoardsInClass::saved(const QString &board) const
{
    const auto known = m_boards.find(board);
    return known == m_boards.end() ? QByteArray() : known->second.saved;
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
