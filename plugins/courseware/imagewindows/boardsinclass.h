#pragma once

#include "imageviewtail.h"

#include <map>

// What an editor knows of the board of a picture.
struct BoardInClass
{
    bool isOwn = false; // no other picture has it
    bool isComplete = false; // the class has its saved strokes from here
    ImageViewTail view; // how its picture was left
    QByteArray saved; // the fingerprint of what its file holds
    int savedTurn = 0; // of the picture there
};

class BoardsInClass final
{
public:
    BoardInClass &operator[](const QString &board) { return m_boards[board]; }
    const BoardInClass &at(const QString &board) const;
    void forgetStrokes(); // the class has none from here any more

private:
    std::map<QString, BoardInClass> m_boards;
};
