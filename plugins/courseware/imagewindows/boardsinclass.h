#pragma once

#include "imageviewtail.h"

#include <QJsonObject>

#include <map>

// What an editor knows of the board of a picture.
struct BoardInClass
{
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
    void forgetStrokes(); // the class has none from here any more

    // How the class saw the picture of a board last, also in a window that has closed since: its strokes
    // stay.
    static int turnOf(const QString &board, int otherwise = 0);
    static bool setTurn(const QString &board, int turn); // true: it was another one, or unknown
    // For a member who comes back. What was seen since counts.
    static QJsonObject turns();
    static void addTurns(const QJsonObject &turns);

private:
    std::map<QString, BoardInClass> m_boards;
};
