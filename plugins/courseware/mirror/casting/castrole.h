#pragma once

#include <QVector>

// What the casting window of a class is to the member who has just got it.
enum class CastRole {
    Watch,
    Cast, // it is his own: he is back with the client that opened it
    TakeOver, // it is his own, but the client that opened it is gone: this one becomes the opener
};

struct CastClient
{
    quint64 uid;
    uchar clientId;
};

// othersOfOpener: the opener's clients in the class, without the local one.
CastRole castRoleOf(CastClient opener, CastClient local, const QVector<uchar> &othersOfOpener);

// The mode of the cast (0: the ordinary one) after a status with another one. The first special one stays,
// but a classroom that follows another takes every change.
uchar castModeAfter(uchar mode, uchar received, bool isSlaveClassroom);
