#pragma once

#include <QJsonObject>
#include <QPoint>
#include <QString>

#include <initializer_list>

class QScreen;

namespace KvoBaseUtils {

// A server's address and paths below it as one URL, with exactly one slash between them. A path may come from
// another member: whatever it holds, the result keeps the scheme and the host of the first part and stays
// below its path.
QString urlSplicing(std::initializer_list<QString> parts);

// The address of the client's web pages: scheme and host, no slash at the end.
QString getDomainUrl(bool, bool);

// Of what somebody has typed: words to search for lead nowhere, nor does a single one.
bool isWebAddress(const QString &text);

// Empty when the text is no JSON object.
QJsonObject stringToJsonObject(const QString &text);
QString jsonObjectToString(const QJsonObject &object);

// The screen at that place; else the primary one, and found becomes false.
QScreen *screen(const QPoint &pos, bool *found = nullptr);

// Not guessable; fit for file names.
QString createUuid();

} // namespace KvoBaseUtils
