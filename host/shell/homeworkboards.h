#pragma once

#include <QJsonArray>
#include <QObject>
#include <QTimer>

class ICoursewareMgr;

// Hands in the boards of homework that the user has written on. The program stays until they are in the
// cloud; what doesn't get there is kept, also when the program dies meanwhile. It is handed in as soon as the
// cloud takes it, also by his next program, unless he opens its board again: there it is offered.
class HomeworkBoards final : public QObject
{
    Q_OBJECT

public:
    explicit HomeworkBoards(const ICoursewareMgr &files);

    // What the cloud lists as handed in, and hasn't got as it is now, has the note "waiting".
    static QJsonArray withWaiting(QJsonArray files);

signals:
    void notice(const QString &text); // what became of one

private:
    void handInWaiting();
    void handIn(const QString &fileId, const QString &path, const QString &copy, bool isFirst);

    QTimer m_again; // runs while boards wait
};
