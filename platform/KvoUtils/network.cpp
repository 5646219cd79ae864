/*
 * Asks the kernel's wireless extensions for the network name of each interface in turn, and takes
 * the first that isn't empty; having a name is what counts as using Wi-Fi.
 */
#include "kvoutils.h"

#include <QNetworkInterface>

#include <linux/wireless.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

bool KvoUtils::isUsedWifi()
{
    return !getWifiName().isEmpty();
}

QString KvoUtils::getWifiName()
{
    // Carries no traffic; ioctl just needs a socket to work on.
    const int socket = ::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    if (socket < 0)
        return {};

    QString name;
    const auto interfaces = QNetworkInterface::allInterfaces();
    for (const QNetworkInterface &interface : interfaces) {
        // The extra zeroed byte ends the name even when it has the full length.
        char essid[IW_ESSID_MAX_SIZE + 1] = {};
        iwreq request = {};
        qstrncpy(request.ifr_name, interface.name().toLatin1().constData(), sizeof request.ifr_name);
        request.u.essid.pointer = essid;
        request.u.essid.length = IW_ESSID_MAX_SIZE;
        if (::ioctl(socket, SIOCGIWESSID, &request) == 0)
            name = QString::fromUtf8(essid);
        if (!name.isEmpty())
            break;
    }
    ::close(socket);
    return name;
}
