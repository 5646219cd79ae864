/*
 * Counts the holders of each key and signals only when the first one comes and the last one goes.
 */
#include "newfeature.h"

NewFeature *NewFeature::getInstance()
{
    static NewFeature features;
    return &features;
}

void NewFeature::sendNewFeatureNotice(const QString &key)
{
    if (!key.isEmpty() && ++m_holders[key] == 1)
        emit noticeChanged(key, true);
}

void NewFeature::clearNewFeatureNotice(const QString &key)
{
    const auto holders = m_holders.find(key);
    // An unknown key is ignored, so a surplus call can't make a count negative.
    if (holders == m_holders.end() || --*holders > 0)
        return;

    m_holders.erase(holders);
    emit noticeChanged(key, false);
}
