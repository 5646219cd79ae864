#pragma once

#include "filekey.h"
#include "windowkind.h"

#include <LessonRoom/clientexpansionmgr.h>
#include <mole/mole.h>
#include <mole/windowtypes.h>

#include <functional>

class QWidget;
class SharingWidget;
class SharingWidgetMgr;

// What a window type is, and which class shows it. Each kind of window enters itself, in its own source file:
//
//     const bool registered = WindowFactory::add(
//         SharingWidget::Excel, {"execl", WindowKind::Document, "excel"},
//         [](const WindowFactory::Received &window) { return new ExcelWindow(FileKey(), window.parent()); });
//
// A type that nobody entered makes no window, and a second entry for one ends the program at its start.
class WindowFactory final
{
public:
    // A window that another member has opened. It is restored from the status after it was made.
    struct Received
    {
        SharingWidgetMgr *manager;
        QByteArray status;
        quint64 sourceUid;
        MOLE::MoleType moleType;
        uchar clientId;

        QWidget *parent() const; // for the new window: the manager
    };
    using Creator = std::function<SharingWidget *(const Received &)>;
    // For extended screens: without a parent.
    using ExtendedCreator = std::function<SharingWidget *(const FileKey &)>;

    // creator: null when no other member gets such a window.
    static bool add(MOLE::WindowTypes::WidgetType type, const WindowKind &kind, Creator creator);
    // listType: under which the extended screen lists it.
    static bool addExtended(int type, ListData::Type listType, ExtendedCreator creator);

    static bool isKnown(int type);
    static WindowKind kindOf(int type); // a plain one for types that nobody entered
    static void replace(int type, Creator creator); // for tests: a stand-in for a real kind

    static SharingWidget *create(int type, const Received &window);
    static SharingWidget *createExtended(int type, const FileKey &key);
    static ListData::Type listType(int type, const QString &fileName);
};
