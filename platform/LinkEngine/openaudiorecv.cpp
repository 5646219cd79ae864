/*
 * Holds a shared ClassSoundReceiver, found by uid, for the object's lifetime.
 */
#include "openaudiorecv.h"

#include "classsoundreceiver.h"

OpenAudioRecv::OpenAudioRecv(quint64 uid)
    : m_receiver(ClassSoundReceiver::of(uid))
{ }

OpenAudioRecv::~OpenAudioRecv() = default;
