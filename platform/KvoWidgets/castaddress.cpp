/*
 * Builds the address that a casting device opens, and reads it back. url() picks an IPv4 address,
 * from the class connection if it can and otherwise from the network interfaces, and key() packs
 * it with both ports into eight bytes. parse() undoes this for the address and the control port.
 */
#include "castaddress.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoServerProxy/mediaclient.h>

#include <QNetworkInterface>
#include <QtEndian>
#include <QUrl>
#include <QUrlQuery>

namespace CastAddress {

QByteArray key(const QString &ipv4, quint16 controlPort, quint16 dataPort)
{
    bool isIPv4;
    const quint32 address = QHostAddress(ipv4).toIPv4Address(&isIPv4);
    if (!isIPv4)
        return {};
    QByteArray bytes(8, '\0');
    qToBigEndian(address, bytes.data());
    qToBigEndian(controlPort, bytes.data() + 4);
    qToBigEndian(dataPort, bytes.data() + 6);
    return bytes.toBase64(QByteArray::Base64UrlEncoding);
}

// The class's own connection knows best which network counts.
QString url(quint16 controlPort, quint16 dataPort)
{
    QString address;
    if (const auto client = Relay::MediaClient::getInstance())
        address = toIPv4(QString::fromStdString(client->getLocalAddress().toString()));
    // Reached without a client as well as when its address has no IPv4 form.
    if (address.isEmpty())
        address = localIPv4Address();
    return KvoBaseUtils::getDomainUrl(true, true) + QStringLiteral("/client/zembrascreen/index.html?key=")
        + QString::fromLatin1(key(address, controlPort, dataPort));
}

QString toIPv4(const QString &address)
{
    bool isIPv4;
    const quint32 number = QHostAddress(address).toIPv4Address(&isIPv4);
    return isIPv4 ? QHostAddress(number).toString() : QString();
}

QString choose(const QVector<QStringList> &interfaces)
{
    QString homeNetwork;
    for (const QStringList &addresses : interfaces) {
        if (addresses.isEmpty() || addresses.first().startsWith(QLatin1String("127.0.0.1")))
            continue;
        if (!addresses.first().startsWith(QLatin1String("192.168.")))
            return addresses.first();
        homeNetwork = addresses.first();
    }
    return homeNetwork.isEmpty() ? QStringLiteral("0.0.0.0") : homeNetwork;
}

QString localIPv4Address()
{
    QVector<QStringList> usable;
    for (const QNetworkInterface &interface : QNetworkInterface::allInterfaces()) {
        if (!(interface.flags() & QNetworkInterface::IsUp)
            || (interface.flags() & QNetworkInterface::IsLoopBack))
            continue;
        QStringList addresses;
        for (const QNetworkAddressEntry &entry : interface.addressEntries()) {
            if (entry.ip().protocol() == QAbstractSocket::IPv4Protocol)
                addresses.append(entry.ip().toString());
        }
        // May be an empty list, which choose() skips.
        usable.append(addresses);
    }
    return choose(usable);
}

bool parse(const QString &url, QString &ipv4, quint16 &controlPort)
{
    const QString text = QUrlQuery(QUrl(url)).queryItemValue(QStringLiteral("key"));
    const QByteArray bytes = QByteArray::fromBase64(text.toLatin1(), QByteArray::Base64UrlEncoding);
    // An address without a key decodes to no bytes and ends here, with both results left
    // untouched.
    if (bytes.size() != 8)
        return false;
    ipv4 = QHostAddress(qFromBigEndian<quint32>(bytes.constData())).toString();
    controlPort = qFromBigEndian<quint16>(bytes.constData() + 4);
    return true;
}

} // namespace CastAddress
