#pragma once

#include <QString>

// A text as a literal of page script: the page gets exactly this text, whatever it holds.
inline QString scriptText(QString text)
{
    text.replace(QLatin1Char('\\'), QLatin1String("\\\\"))
        .replace(QLatin1Char('\''), QLatin1String("\\'"))
        .replace(QLatin1Char('\r'), QLatin1String("\\r"))
        .replace(QLatin1Char('\n'), QLatin1String("\\n"))
        .replace(QChar(0x2028), QLatin1String("\\u2028"))
        .replace(QChar(0x2029), QLatin1String("\\u2029"));
    return QLatin1Char('\'') + text + QLatin1Char('\'');
}

// For pages of the service that put a text between single quotes themselves.
inline QString escapedForPage(QString text)
{
    return text.replace(QLatin1Char('\\'), QLatin1String("\\\\"))
        .replace(QLatin1Char('\''), QLatin1String("\\'"));
}

// The answer to a page that waits for it under a key.
inline QString pageCallback(const QString &key, const QString &payload)
{
    return QStringLiteral("window.kvoClientAPI.callback(") + scriptText(key) + QStringLiteral(", ")
        + scriptText(payload) + QLatin1Char(')');
}
