#pragma once

#include <QMetaType>
#include <QString>

enum emPlayError {
    NoPlayError = -1,
    PlayerError = 1, // the player itself could not be made
    OpenError = 2, // nothing at that address, or its server does not answer
    FormatError = 3, // no sound or picture that can be played
    KeyError = 4, // the stream is encrypted, and its key is wrong or missing
};

// Why a file can't be played.
class KVOAVPlayerError final
{
public:
    KVOAVPlayerError() = default;
    KVOAVPlayerError(emPlayError error, const QString &decoderText)
        : m_error(error)
        , m_decoderText(decoderText)
    { }

    emPlayError error() const { return m_error; }
    QString decoderErrorString() const { return m_decoderText; }

private:
    emPlayError m_error = NoPlayError;
    QString m_decoderText;
};

Q_DECLARE_METATYPE(KVOAVPlayerError)
