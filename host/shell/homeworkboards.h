#pragma once

#include <QObject>

class ICoursewareMgr;

// Hands in the boards of homework that the user has written on. The program stays until they are in the
// cloud; what doesn't get there is kept, also when the program dies meanwhile. His next one hands it in, or
// he does: it is offered when its board is opened again.
class HomeworkBoards final : public QObject
{
    Q_OBJECT

public:
    explicit HomeworkBoards(const ICoursewareMgr &files);

signals:
    void notice(const QString &text); // what became of one

private:
    void handIn(const QString &fileId, const QString &path, const QString &copy);
};
