#include "windowfactory.h"

#include <QHash>

namespace {

// Filled while the libraries load, in any order.
QHash<int, WindowFactory::Creator> &creators()
{
    static QHash<int, WindowFactory::Creator> table;
    return table;
}

QHash<int, WindowFactory::ExtendedCreator> &extendedCreators()
{
    static QHash<int, WindowFactory::ExtendedCreator> table;
    return table;
}

} // namespace

bool WindowFactory::add(int type, Creator creator)
{
    creators().insert(type, std::move(creator));
    return true;
}

bool WindowFactory::addExtended(int type, ExtendedCreator creator)
{
    extendedCreators().insert(type, std::move(creator));
    return true;
}

SharingWidget *WindowFactory::create(int type, const Received &window)
{
    const Creator creator = creators().value(type);
    return creator ? creator(window) : nullptr;
}

SharingWidget *WindowFactory::createExtended(int type, const FileKey &key)
{
    const ExtendedCreator creator = extendedCreators().value(type);
    return creator ? creator(key) : nullptr;
}
