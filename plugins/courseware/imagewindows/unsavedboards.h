#pragma once

#include <QJsonObject>
#include <QStringList>

#include <functional>

struct BoardSnapshot;

// What a user wrote on pictures and could not save before their window closed. It stays on this computer
// until the picture is opened again, unless there is too much of it.
namespace UnsavedBoards {

// The versions name the picture as it is now and as it was before: the board is found by any of them. False
// when the disk takes nothing.
bool keep(const QString &boardName, const QStringList &versions, BoardSnapshot board);
QByteArray find(const QString &boardName, const QString &version); // a board file; empty when there is none
// The address of the picture below the drawings, see KvoPainter::setSkinInfo(), when only this version is
// known. The address gives the board its name.
QString pictureBelow(const QString &version, const std::function<QString(const QString &address)> &nameOf);
void drop(const QString &boardName, const QString &version);

// A board that its user has saved, though only this computer knows of it, is no unsaved work.
QByteArray markSaved(const QString &boardName, const QString &version); // the board file
bool isMarkedSaved(const QByteArray &edb);
void putBack(const QString &boardName, const QByteArray &edb); // in place of what was kept since

// The newest board that was drawn on none of the present versions of the picture, which has changed since.
struct Outdated
{
    QString version; // empty when there is none
    QByteArray edb;
};
Outdated findOutdated(const QString &boardName, const QStringList &present);

// The pictures that a window of this class has open, until its user closes it.
void keepRequest(const QString &fileId, const QJsonObject &request);
QJsonObject findRequest(const QString &fileId); // empty when there is none
void dropRequest(const QString &fileId);

} // namespace UnsavedBoards
