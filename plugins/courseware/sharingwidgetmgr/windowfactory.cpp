/*
 * Keeps two tables keyed by window type, one for windows in the class and one for those on
 * extended screens, and builds windows from them. An entry has to be made before its type is
 * looked up. Look-ups take a copy and add nothing, so an unknown type gives a default entry: no
 * creator, and so a null window for the caller to handle.
 */
#include "windowfactory.h"

#include "common/filetypes.h"
#include "sharingwidgetmgr.h"

#include <QHash>

namespace {

struct Kind
{
    WindowKind description;
    WindowFactory::Creator creator;
};

struct ExtendedKind
{
    ListData::Type listType = ListData::Slides;
    WindowFactory::ExtendedCreator creator;
};

// Filled while the libraries load, in any order.
QHash<int, Kind> &kinds()
{
    // Built on the first call, so an initialiser in another source file that runs early still
    // finds a table to enter itself in.
    static QHash<int, Kind> table;
    return table;
}

QHash<int, ExtendedKind> &extendedKinds()
{
    static QHash<int, ExtendedKind> table;
    return table;
}

} // namespace

QWidget *WindowFactory::Received::parent() const
{
    return manager;
}

bool WindowFactory::add(MOLE::WindowTypes::WidgetType type, const WindowKind &kind, Creator creator)
{
    if (kinds().contains(type))
        qFatal("two kinds of windows have the type %d", type);
    kinds().insert(type, {kind, std::move(creator)});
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

WindowKind WindowFactory::kindOf(int type)
{
    return kinds().value(type).description;
}

void WindowFactory::replace(int type, Creator creator)
{
    // An unknown type gets an entry here, with a plain description, and isKnown() is true for it
    // from then on.
    kinds()[type].creator = std::move(creator);
}

SharingWidget *WindowFactory::create(int type, const Received &window)
{
    const Creator creator = kinds().value(type).creator;
    return creator ? creator(window) : nullptr;
}

SharingWidget *WindowFactory::createExtended(int type, const FileKey &key)
{
    const ExtendedCreator creator = extendedKinds().value(type).creator;
    return creator ? creator(key) : nullptr;
}

ListData::Type WindowFactory::listType(int type, const QString &fileName)
{
    // The file name wins over the type. A type without an entry counts as Slides, the default in
    // ExtendedKind.
    return FileTypes::isListedAsWord(fileName) ? ListData::WordDocument
                                               : extendedKinds().value(type).listType;
}
