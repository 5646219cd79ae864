#pragma once

#include <QString>

#include <functional>

class QObject;

// The addresses in QR codes that lead phones to pages of the service.
namespace PageCode {

// Asks for a short path that leads to the page, both below the service's domain. Empty: there is none.
void requestShortPath(
    const QString &page, QObject *receiver, const std::function<void(const QString &path)> &then);

QString addressOf(const QString &path);

} // namespace PageCode
