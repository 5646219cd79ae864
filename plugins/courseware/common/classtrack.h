#pragma once

#include <QMap>
#include <QString>
#include <QVariant>

// Sends a usage event together with what the class says of itself. Outside a class there is none.
void trackInClass(const QString &event, QMap<QString, QVariant> params);
