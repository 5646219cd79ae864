#pragma once

#include <QJsonObject>
#include <QStringList>

#include <map>

// What an editor knows of the board of a picture.
struct BoardInClass
{
    static constexpr int NeverSeen = -1;

    int turn = NeverSeen; // how the class saw its picture last
    bool isComplete = false; // the class has its saved strokes from here
    QByteArray saved; // the fingerprint of the board when its picture was saved, or left unchanged
    QStringList savedHere; // versions of its picture, kept here until the page knows of them
    int savedUnseen = 0; // the revision that was saved when another one showed
};

class BoardsInClass final
{
public:
    BoardInClass &operator[](const QString &board) { return m_boards[board]; }
    int turnOf(const QString &board, int otherwise = 0) const;
    QStringList savedHere(const QString &board) const;
    void forgetStrokes(); // the class has none from here any more
    std::map<QString, QStringList> takeSaved();

    // For who comes back. What he has seen since counts.
    QJsonObject turns() const;
    void addTurns(const QJsonObject &turns);

private:
    std::map<QString, BoardInClass> m_boards;
};
