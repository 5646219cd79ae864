#include "slidestatus.h"

#include "common/statusbytes.h"

static constexpr int MostSlides = 10000;

void SlideStatus::write(StatusWriter &status, bool isOnlineDoc) const
{
    status.int32(pageCount).text(player).text(address);
    if (isOnlineDoc)
        status.text(permissionInfo).text(QString::number(permission));
    status.uint8(boardReserved);
}

bool SlideStatus::read(StatusReader &status, bool isOnlineDoc)
{
    SlideStatus received = *this;
    received.pageCount = status.int32();
    received.player = status.text();
    received.address = status.atEnd() ? QString() : status.text();
    if (isOnlineDoc && !status.atEnd()) {
        received.permissionInfo = status.text();
        received.permission = status.text().toInt();
    }
    if (!status.ok() || received.pageCount < 0 || received.pageCount > MostSlides)
        return false;
    if (!status.atEnd())
        received.boardReserved = status.uint8();
    *this = received;
    return true;
}
