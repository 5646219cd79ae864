/*
 * Adds, removes and reads the show type in an address by editing its text, and turns text from
 * elsewhere into a web address or nothing.
 */
#include "WebShare/sharedaddress.h"

#include "common/outsideaddress.h"

#include <QUrl>
#include <QUrlQuery>

namespace {

const QString Item = QStringLiteral("webshare_showtype");

// The text stays as it was written: pages may be particular about it.
int fragmentOf(const QString &address)
{
    const int fragment = address.indexOf(QLatin1Char('#'));
    return fragment < 0 ? address.size() : fragment;
}

} // namespace

QString SharedAddress::withShowType(const QString &address, int type)
{
    const QUrl url(address);
    if (url.host().isEmpty() || QUrlQuery(url).hasQueryItem(Item))
        return address;
    // With type 2, "?a=1#top" becomes "?a=1&webshare_showtype=2#top".
    const QString item = (url.hasQuery() ? QLatin1Char('&') : QLatin1Char('?')) + Item + QLatin1Char('=')
        + QString::number(type);
    return QString(address).insert(fragmentOf(address), item);
}

QString SharedAddress::withoutShowType(const QString &address)
{
    const int begin = address.indexOf(Item + QLatin1Char('='));
    const int fragment = fragmentOf(address);
    if (begin < 1 || begin > fragment)
        return address;
    const int next = address.indexOf(QLatin1Char('&'), begin);
    QString shorter = address;
    // With another item behind it, the "&" after it goes too: "?webshare_showtype=2&a=1" becomes
    // "?a=1".
    if (next >= 0 && next < fragment)
        return shorter.remove(begin, next + 1 - begin);
    // As the last item it takes the separator before it along: "?a=1&webshare_showtype=2#top"
    // becomes "?a=1#top".
    return shorter.remove(begin - 1, fragment - begin + 1);
}

int SharedAddress::showType(const QString &address, int fallback)
{
    bool isNumber = false;
    // A missing item and one that isn't a number both give the fallback.
    const int type = QUrlQuery(QUrl(address)).queryItemValue(Item).toInt(&isNumber);
    return isNumber ? type : fallback;
}

QString SharedAddress::fromOutside(const QString &text)
{
    const QUrl url = QUrl::fromUserInput(text.trimmed());
    return isWebAddress(url) ? url.toString() : QString();
}
