#include "kvospeaker.h"

KvoSpeaker::KvoSpeaker(QObject *parent)
    : QObject(parent)
{ }

KvoSpeaker::~KvoSpeaker() = default;
