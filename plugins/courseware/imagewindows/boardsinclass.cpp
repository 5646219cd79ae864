#include "boardsinclass.h"

#include <LinkEngine/model.h>

namespace {

// Others may turn them while this member is away.
QJsonObject &turnsInClass()
{
    static QJsonObject turns;
    static QPointer<Model> seenIn;
    if (seenIn != Model::getInstance()) {
        seenIn = Model::getInstance();
        turns = {};
    }
    return turns;
}

} // namespace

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

int BoardsInClass::turnOf(const QString &board, int otherwise)
{
    return turnsInClass().value(board).toInt(otherwise);
}

bool BoardsInClass::setTurn(const QString &board, int turn)
{
    const bool isOther = !turnsInClass().contains(board) || turnOf(board) != turn;
    turnsInClass().insert(board, turn);
    return isOther;
}

QJsonObject BoardsInClass::turns()
{
    return turnsInClass();
}

void BoardsInClass::addTurns(const QJsonObject &turns)
{
    for (auto turn = turns.begin(); turn != turns.end(); ++turn)
        setTurn(turn.key(), turnOf(turn.key(), turn.value().toInt()));
}
