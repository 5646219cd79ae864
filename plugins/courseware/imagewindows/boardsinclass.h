#pragma once

#include "imageviewtail.h"

#include <QJsonObject>

#include <map>

// What an editor knows of the board of a picture.
struct BoardInClass
{
    static constexpr int NeverSeen = -1;

    int turn = NeverSeen; // how the class saw its picture last
    bool isOwn = false; // no other picture has it
    bool isComplete = false; // the class has its saved strokes from here
    ImageViewTail view; // how its picture was left
    QByteArray saved; // the fingerprint of what its file holds. Empty: it was never shown
    int savedTurn = 0; // of the picture there
};

class BoardsInClass final
{
public:
    BoardInClass &operator[](const QString &board) { return m_boards[board]; }
    const BoardInClass &at(const QString &board) const;
    int turnOf(const QString &board, int otherwise = 0) const;
    void forgetStrokes(); // the class has none from here any more

    // For a member who comes back. What was seen since counts.
    QJsonObject turns() const;
    void addTurns(const QJsonObject &turns);

private:
    std::map<QString, BoardInClass> m_boards;
};
