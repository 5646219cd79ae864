#pragma once

#include <QByteArray>
#include <QList>
#include <QStringList>

class QWidget;
namespace KvoPainterBase {
class KvoPainter;
}

// Makes boards, and sends board records for windows that draw themselves.
class KvoXPainterBase
{
public:
    // A transparent board of the given logical size. The other values are those of a board over content:
    // one page, resize mode 0, true, 0.
    static KvoPainterBase::KvoPainter *factoryNew(
        QWidget *parent, double width, double height, int pages, int resizeMode, bool, int);

    // How far the picture of a board file is turned; 0 for bytes that are no board file.
    static int readBoardAngle(const QByteArray &edb);

    // closeFlag 1: the window closes, its channel is emptied for everybody.
    static void sendBoardData(
        const QString &name, const QList<QByteArray> &records, ushort, uchar closeFlag, bool local);
    // Empties these channels and the boards that the other members have on them.
    static void clearFootpath(const QStringList &names);
};
