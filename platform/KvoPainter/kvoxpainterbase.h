#pragma once

#include "kvoxpainter.h"

#include <QByteArray>
#include <QList>
#include <QStringList>

// Makes boards, and sends board records for windows that draw themselves.
class KvoXPainterBase
{
public:
    // A transparent board whose pages have the given logical size, at most so many. A board over content has
    // one. The other values are resize mode 0, true, 0.
    static KvoXPainter *factoryNew(
        QWidget *parent, double width, double height, int pageLimit, int resizeMode, bool, int);

    // How far the picture of a board file is turned; 0 for bytes that are no board file.
    static int readBoardAngle(const QByteArray &edb);
    static QByteArray fingerprint(const QByteArray &edb); // as that of a board which holds just this

    // closeFlag 1: the window closes, its channel is emptied for everybody.
    static void sendBoardData(
        const QString &name, const QList<QByteArray> &records, ushort, uchar closeFlag, bool local);
    // Empties these channels and the boards that the other members have on them.
    static void clearFootpath(const QStringList &names);
};
