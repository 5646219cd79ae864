/*
 * Turns an address and a map of fields into a task that posts them as a form or as JSON, for the
 * caller to run.
 */
#pragma once

#include "kvonetworktask.h"

#include <QMap>
#include <QVariant>

// Makes network tasks for full addresses.
class KvoNetworkUtil final
{
public:
    static KvoNetworkUtil &instance();

    std::shared_ptr<KvoNetworkPostUrlEncodeTask> getPostByUrlEncodeTask(
        const QString &url, const QMap<QString, QVariant> &fields) const;
    std::shared_ptr<KvoNetworkTask> getPostByJsonTask(
        const QString &url, const QMap<QString, QVariant> &fields) const;

private:
    KvoNetworkUtil() = default;
};
