#pragma once

#include <QString>

#include <functional>

class QColor;
struct BoardSnapshot;

// A kind of file that boards are written to.
struct BoardFileType
{
    static BoardFileType board(int imageMode); // see BoardSnapshot::saveBoardFile()
    static BoardFileType picture(const QColor &background);
    static BoardFileType document(const QColor &background);

    QString suffix; // with its dot
    const char *failureId; // what the user reads when it can't be written
    std::function<bool(const BoardSnapshot &board, const QString &path)> write; // on any thread
};
