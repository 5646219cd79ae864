#pragma once

#include <QString>

class StatusReader;
class StatusWriter;

// What a slide window adds to its status. What follows after it differs in class and on extended screens.
struct SlideStatus
{
    int pageCount = 0;
    QString player; // as the player has reported it; only players understand it
    QString address; // of the deck, below its server
    // What the cloud has let the opener do with an online document. Only decks that are one have it.
    QString permissionInfo;
    int permission = 0;
    quint8 boardReserved = 1; // 1: each slide has a board of its own

    void write(StatusWriter &status, bool isOnlineDoc) const;
    // False, and nothing has changed: it is damaged. The last byte may be missing.
    bool read(StatusReader &status, bool isOnlineDoc);
};
