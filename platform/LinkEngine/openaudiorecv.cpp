#include "openaudiorecv.h"

#include "classsoundreceiver.h"

OpenAudioRecv::OpenAudioRecv(quint64 uid)
    : m_receiver(std::make_unique<ClassSoundReceiver>(uid))
{ }

OpenAudioRecv::~OpenAudioRecv() = default;
