/*
 * Describes the fixed 32 bytes that go ahead of a message's name and data. The writer fills them
 * from the message; the reader calls isValid() first and only then makes room for the sizes they
 * give. The order of the fields puts each at a multiple of its own size: dataSize at 4, uid at 8,
 * time at 24.
 */
#pragma once

#include "message.h"

// How a message travels and is stored: this, then its name and its data.
struct MessageHeader
{
    static constexpr quint16 Magic = 0x324d;
    static constexpr quint8 SaysNoChanges = 0xff;

    MessageHeader() = default;
    explicit MessageHeader(const Message &message)
        : magic(Magic)
        , changes(message.changes ? quint8(*message.changes) : SaysNoChanges)
        , dataSize(quint32(message.data.size()))
        , uid(message.uid)
        , nameSize(quint16(message.name.size()))
        , kind(message.kind)
        , flags(message.flags)
        , clientId(message.clientId)
        , keySize(message.keySize)
        , serial(message.serial)
        , time(message.time)
    { }

    bool isValid() const
    {
        return magic == Magic && kind >= Message::Joined && kind <= Message::LastKind
            && nameSize <= Message::MaxNameSize && dataSize <= Message::MaxDataSize;
    }

    std::optional<StatusChanges::Fields> statusChanges() const
    {
        // No word about changes is not the same as 0, which says that nothing changed: without a
        // value, changesField() is true for every field.
        if (changes == SaysNoChanges)
            return std::nullopt;
        return StatusChanges::Fields(changes & StatusChanges::Everything);
    }

    quint16 magic = 0;
    quint8 changes = 0;
    quint8 reserved = 0;
    quint32 dataSize = 0;
    quint64 uid = 0;
    quint16 nameSize = 0;
    quint8 kind = 0;
    quint8 flags = 0;
    quint8 clientId = 0;
    quint8 keySize = 0;
    quint16 serial = 0;
    qint64 time = 0;
};

static_assert(sizeof(MessageHeader) == Message::HeaderSize, "no gaps");
