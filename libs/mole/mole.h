#pragma once

#include <QByteArray>
#include <QMap>
#include <QMetaType>
#include <QString>
#include <QVariant>

// The messages with which the windows of a class keep in step. Engine and plugin share these types.
namespace MOLE {

enum MoleType {
    Palette = 0,    // window status
    Footpath = 1,   // board strokes
    AntMove = 2,    // ant moves
};

} // namespace MOLE

Q_DECLARE_METATYPE(MOLE::MoleType)
