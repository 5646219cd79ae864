/*
 * Asks the kernel for the wireless mode of each interface; one that is up and in master mode, an
 * access point, is enough.
 */
#include "hotspot.h"

#include <QNetworkInterface>

#include <cstring>

#include <linux/wireless.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

bool hasOwnHotspot()
{
    // Only a handle for ioctl(), which fails on interfaces that aren't wireless.
    const int any = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    bool found = false;
    const QList<QNetworkInterface> interfaces = QNetworkInterface::allInterfaces();
    for (const QNetworkInterface &interface : interfaces) {
        iwreq request{};
        // The zeroed request keeps the last byte as terminator.
        strncpy(request.ifr_name, interface.name().toLatin1().constData(), IFNAMSIZ - 1);
        found |= interface.flags().testFlag(QNetworkInterface::IsUp) && ioctl(any, SIOCGIWMODE, &request) == 0
            && request.u.mode == IW_MODE_MASTER;
    }
    close(any);
    return found;
}
