#pragma once

#include <QString>
#include <QStringList>

// The names under which the messages of a window travel, made of its file id.
namespace MOLE {

inline const QString NameSeparator = QStringLiteral("!&");

// The state that all windows have in common goes out as the status of this file id.
inline const QString GlobalDataId = QStringLiteral("globalData");

inline QString statusName(const QString &fileId, uint creatorClientId)
{
    return QStringList{
        QStringLiteral("newSharewidget"), fileId, QStringLiteral("0"), QString::number(creatorClientId)}
        .join(NameSeparator);
}

inline QString globalDataName()
{
    return QStringList{QStringLiteral("newSharewidget"), GlobalDataId, QStringLiteral("0")}.join(
        NameSeparator);
}

inline QString expansionStatusName(int screen, const QString &fileId, uint creatorClientId)
{
    return QStringList{QStringLiteral("expansionScreenShareWidget"), QString::number(screen), fileId,
        QStringLiteral("0"), QString::number(creatorClientId)}
        .join(NameSeparator);
}

// Whether a window is minimised.
inline QString extensionName(const QString &fileId)
{
    return QStringLiteral("shareExtensionWidget") + fileId;
}

// Strokes and ant moves.
inline QString coursewareName(const QString &fileId)
{
    return QStringLiteral("courseware") + fileId;
}

// Ant moves of an editor window, which SignalListener<MoleAntMoveItem> hears.
inline QString antCaveName(const QString &fileId)
{
    return QStringLiteral("cave") + fileId;
}

} // namespace MOLE
