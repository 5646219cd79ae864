#include "kvoxpainterbase.h"

#include "kvoxpainter.h"

KvoPainterBase::KvoPainter *KvoXPainterBase::factoryNew(
    QWidget *parent, double width, double height, int, int, bool, int)
{
    auto *board = new KvoXPainter(parent);
    board->setLogicSize(qRound(width), qRound(height), true);
    return board;
}

void KvoXPainterBase::sendBoardData(const QString &, const QList<QByteArray> &, ushort, uchar, bool) { }

void KvoXPainterBase::clearFootpath(const QStringList &) { }
