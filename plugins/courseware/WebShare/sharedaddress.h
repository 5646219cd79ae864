#pragma once

#include <QString>

// The kind of a shared page travels in its address, as the query item "webshare_showtype".
namespace SharedAddress {

// Once, and before the fragment, which belongs to the page. Addresses without a host stay as they are.
QString withShowType(const QString &address, int type);
QString withoutShowType(const QString &address);
int showType(const QString &address, int fallback);

// An address from a page, a file, a phone or another member: only web pages. Else empty.
QString fromOutside(const QString &text);

} // namespace SharedAddress
