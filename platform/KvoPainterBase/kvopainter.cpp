/*
 * Writes board files and pictures from a snapshot, and loads a file by its bytes.
 */
#include "kvopainter.h"

#include <KvoPainter/boardsnapshot.h>

#include <QFile>

bool KvoPainterBase::KvoPainter::exportImage(const QString &path)
{
    return snapshot().exportImage(path);
}

bool KvoPainterBase::KvoPainter::saveBoardFile(const QString &path, int)
{
    return snapshot().saveBoardFile(path);
}

bool KvoPainterBase::KvoPainter::loadBoardFile(const QString &path)
{
    QFile file(path);
    // loadBoardData() runs only once the file is open.
    return !path.isEmpty() && file.open(QIODevice::ReadOnly) && loadBoardData(file.readAll());
}
