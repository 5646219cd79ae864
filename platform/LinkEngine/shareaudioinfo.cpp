/*
 * Passes each wish on to ClassSound under this object's key, and keeps no on-off state itself.
 */
#include "shareaudioinfo.h"

#include "classsound.h"

ShareAudioInfo::ShareAudioInfo(const QString &key, QObject *parent)
    : QObject(parent)
    , m_key(key)
{ }

void ShareAudioInfo::startShareAudio()
{
    ClassSound::instance()->setShared(m_key, true);
}

void ShareAudioInfo::stopShareAudio()
{
    ClassSound::instance()->setShared(m_key, false);
}
