#pragma once

#include <QString>
#include <QVector>

// Where a device finds this computer to cast to it: the address behind the QR code.
namespace CastAddress {

// Base64 for addresses of the IPv4 address and the two ports. Empty when the address is none.
QByteArray key(const QString &ipv4, quint16 controlPort, quint16 dataPort);
QString url(quint16 controlPort, quint16 dataPort); // of this computer

// "1.2.3.4" also from an IPv4 address written as an IPv6 one; empty for others.
QString toIPv4(const QString &address);

// What devices most likely reach: an address of a company's or a public network before those of a home
// network. Each interface has its IPv4 addresses in order. "0.0.0.0" when there is none.
QString choose(const QVector<QStringList> &interfaces);
QString localIPv4Address();

// The other way: the address and port that an url() leads to. False: it leads nowhere.
bool parse(const QString &url, QString &ipv4, quint16 &controlPort);

} // namespace CastAddress
