#pragma once

#include <QString>
#include <QStringList>

// The names under which the messages of a window travel, made of its file id.
namespace MOLE {

inline const QString NameSeparator = QStringLiteral("!&");
inline const QString WindowPrefix = QStringLiteral("newSharewidget");
inline const QString ExtendedPrefix = QStringLiteral("expansionScreenShareWidget");
inline const QString ExtensionPrefix = QStringLiteral("shareExtensionWidget");
inline const QString CoursewarePrefix = QStringLiteral("courseware");
inline const QString AntCavePrefix = QStringLiteral("cave");

// The name of the board or file whose drawings a member has cleared. The teachers read it.
inline const QString ClearedDrawings = QStringLiteral("clearedDrawings");

// What a board held when a member saved it, as which file, its key, and how much that was.
inline const QString SavedBoards = QStringLiteral("savedBoards");

// The state that all windows have in common goes out as the status of this file id.
inline const QString GlobalDataId = QStringLiteral("globalData");

inline QString statusName(const QString &fileId, uint creatorClientId)
{
    return QStringList{WindowPrefix, fileId, QStringLiteral("0"), QString::number(creatorClientId)}.join(
        NameSeparator);
}

inline QString globalDataName()
{
    return QStringList{WindowPrefix, GlobalDataId, QStringLiteral("0")}.join(NameSeparator);
}

inline QString extendedStatusName(int screen, const QString &fileId, uint creatorClientId)
{
    return QStringList{ExtendedPrefix, QString::number(screen), fileId, QStringLiteral("0"),
        QString::number(creatorClientId)}
        .join(NameSeparator);
}

// Whether a window is minimised.
inline QString extensionName(const QString &fileId)
{
    return ExtensionPrefix + fileId;
}

// Strokes and ant moves.
inline QString coursewareName(const QString &fileId)
{
    return CoursewarePrefix + fileId;
}

// Ant moves of an editor window, which SignalListener<MoleAntMoveItem> hears.
inline QString antCaveName(const QString &fileId)
{
    return AntCavePrefix + fileId;
}

// What the name of a window status says.
struct StatusName
{
    enum Kind { Unknown, Window, ExtendedWindow, Extension };

    Kind kind = Unknown;
    QString fileId;
    uchar screen = 0;
    uchar creatorClientId = 0;
};

inline StatusName splitStatusName(const QString &name)
{
    if (name.startsWith(ExtensionPrefix))
        return {StatusName::Extension, name.mid(ExtensionPrefix.size()), 0, 0};

    const auto fields = name.splitRef(NameSeparator);
    if (fields.size() >= 3 && fields[0] == WindowPrefix)
        return {StatusName::Window, fields[1].toString(), 0, uchar(fields.value(3).toUInt())};
    if (fields.size() >= 4 && fields[0] == ExtendedPrefix)
        return {StatusName::ExtendedWindow, fields[2].toString(), uchar(fields[1].toUInt()),
            uchar(fields.value(4).toUInt())};
    return {};
}

} // namespace MOLE
