#pragma once

#include "imageviewtail.h"

#include <QJsonObject>

#include <map>

// What an editor knows of the board of a picture.
struct BoardInClass
{
    static constexpr int NeverSeen = -1;

    int turn = NeverSeen; // how the class saw its picture last
    bool isComplete = false; // the class has its saved strokes from here
    ImageViewTail view; // how its picture was left
    QByteArray saved; // the fingerprint of what its file holds
};

class BoardsInClass final
{
public:
    BoardInClass &operator[](const QString &board) { return m_boards[board]; }
    int turnOf(const QString &board, int otherwise = 0) const;
    QByteArray saved(const QString &board) const;
    void forgetStrokes(); // the class has none from here any more

    // For a member who comes back. What was seen since counts.
    QJsonObject turns() const;
    void addTurns(const QJsonObject &turns);

private:
    std::map<QString, BoardInClass> m_boards;
};
