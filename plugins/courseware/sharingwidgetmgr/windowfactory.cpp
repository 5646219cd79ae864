#include "windowfactory.h"

#include <QHash>

namespace {

struct ExtendedKind
{
    ListData::Type listType = ListData::Slides;
    WindowFactory::ExtendedCreator creator;
};

// Filled while the libraries load, in any order.
QHash<int, WindowFactory::Creator> &kinds()
{
    static QHash<int, WindowFactory::Creator> table;
    return table;
}

QHash<int, ExtendedKind> &extendedKinds()
{
    static QHash<int, ExtendedKind> table;
    return table;
}

} // namespace

bool WindowFactory::add(int type, Creator creator)
{
    if (kinds().contains(type))
        qFatal("two kinds of windows have the type %d", type);
    kinds().insert(type, std::move(creator));
    return true;
}

bool WindowFactory::addExtended(int type, ListData::Type listType, ExtendedCreator creator)
{
    if (extendedKinds().contains(type))
        qFatal("two kinds of windows on extended screens have the type %d", type);
    extendedKinds().insert(type, {listType, std::move(creator)});
    return true;
}

bool WindowFactory::isKnown(int type)
{
    return kinds().contains(type) || extendedKinds().contains(type);
}

void WindowFactory::replace(int type, Creator creator)
{
    kinds().insert(type, std::move(creator));
}

SharingWidget *WindowFactory::create(int type, const Received &window)
{
    const Creator creator = kinds().value(type);
    return creator ? creator(window) : nullptr;
}

SharingWidget *WindowFactory::createExtended(int type, const FileKey &key)
{
    const ExtendedCreator creator = extendedKinds().value(type).creator;
    return creator ? creator(key) : nullptr;
}

ListData::Type WindowFactory::listType(int type, const QString &fileName)
{
    for (const char *suffix : {".doc", ".docx", ".word"}) {
        if (fileName.endsWith(QLatin1String(suffix)))
            return ListData::WordDocument;
    }
    return extendedKinds().value(type).listType;
}
