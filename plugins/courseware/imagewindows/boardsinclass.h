#pragma once

#include "imageviewtail.h"

#include <QJsonObject>
#include <QStringList>

#include <map>

// What an editor knows of the board of a picture.
struct BoardInClass
{
    static constexpr int NeverSeen = -1;

    int turn = NeverSeen; // how the class saw its picture last
    bool isComplete = false; // the class has its saved strokes from here
    ImageViewTail view; // how its picture was left
    QByteArray saved; // the fingerprint of what its file holds
    QString keptAs; // on this computer
    QByteArray savedBefore; // the board file of the last save, when perhaps only this computer has it
    QStringList savedHere; // versions of its picture, kept here until the page knows of them
};

class BoardsInClass final
{
public:
    BoardInClass &operator[](const QString &board) { return m_boards[board]; }
    int turnOf(const QString &board, int otherwise = 0) const;
    QByteArray saved(const QString &board) const;
    QStringList savedHere(const QString &board) const;
    void forgetStrokes(); // the class has none from here any more
    std::map<QString, QStringList> takeSaved(); // by the names under which this computer keeps them

    // For a member who comes back. What was seen since counts.
    QJsonObject turns() const;
    void addTurns(const QJsonObject &turns);

private:
    std::map<QString, BoardInClass> m_boards;
};
