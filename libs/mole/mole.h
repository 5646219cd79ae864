#pragma once

#include "statuschanges.h"

#include <QByteArray>
#include <QMap>
#include <QMetaType>
#include <QString>
#include <QVariant>

#include <optional>

// The messages with which the windows of a class keep in step. Engine and plugin share these types.
namespace MOLE {

enum MoleType {
    Palette = 0, // window status
    Footpath = 1, // board strokes
    AntMove = 2, // live edits of an editor window
};

struct SharingMsg
{
    QString moleName;
    MoleType moleType = Palette;
    QByteArray data; // empty: the others close the window
    quint16 reserved = 0;
    quint64 uid = 0; // handed to the engine as it is, with window status only
    QMap<int, QVariant> extra; // key 0, with strokes only: 1 when the window closes
    bool isLocalDeliver = false; // without a server the manager delivers the message to itself
    // Of a window status. None: the window is to be taken as it stands.
    std::optional<StatusChanges::Fields> changes;
};

// What the engine knows of a window status that it reports.
struct StatusFacts
{
    std::optional<StatusChanges::Fields> changes; // as its sender says
    qint64 age = 0; // ms since it was sent: what the class had kept for a newcomer may be old
    bool isFromOtherClient = false; // of this user, who takes part with two computers
};

} // namespace MOLE

Q_DECLARE_METATYPE(MOLE::MoleType)
Q_DECLARE_METATYPE(MOLE::SharingMsg)
Q_DECLARE_METATYPE(MOLE::StatusFacts)
