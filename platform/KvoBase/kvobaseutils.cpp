/*
 * Small helpers for addresses, JSON text, screens and ids, which keep nothing between calls but
 * their compiled patterns. urlSplicing() strips each path before it joins it to the base; the
 * others mostly lean on Qt for the parsing.
 */
#include "kvobaseutils.h"

#include <KvoCoreEngine/coreengine.h>

#include <QGuiApplication>
#include <QJsonDocument>
#include <QRegularExpression>
#include <QScreen>
#include <QUrl>
#include <QUuid>

namespace {

// Without the steps that would lead out of the base's folder. Browsers read "\" as "/" and "%2e" as ".".
QString withoutUpwardSteps(const QString &path)
{
    static const QRegularExpression query(QStringLiteral("[?#]"));
    // The lookahead leaves the next slash in place so that it can begin another match: "a/../../b"
    // loses both steps and becomes "a/b".
    static const QRegularExpression dotStep(
        QStringLiteral(R"((^|[/\\])(\.|%2e){1,2}(?=$|[/\\]))"), QRegularExpression::CaseInsensitiveOption);

    // Dots after "?" or "#" belong to a value and stay; without either, left(-1) gives the whole
    // text.
    const int pathLength = path.indexOf(query);
    return path.left(pathLength).remove(dotStep) + (pathLength < 0 ? QString() : path.mid(pathLength));
}

} // namespace

QString KvoBaseUtils::urlSplicing(std::initializer_list<QString> parts)
{
    static const QRegularExpression leadingSlashes(QStringLiteral(R"(^[/\\]+)"));
    static const QRegularExpression trailingSlashes(QStringLiteral("/+$"));

    const auto base = parts.begin();
    if (base == parts.end())
        return {};

    QString url = *base;
    for (auto part = base + 1; part != parts.end(); ++part) {
        // The steps go first, since taking them out can lay bare a leading slash: "../x" becomes
        // "/x", then "x". A part with nothing left adds no slash.
        const QString path = withoutUpwardSteps(*part).remove(leadingSlashes);
        if (!path.isEmpty())
            url = url.remove(trailingSlashes) + QLatin1Char('/') + path;
    }
    return url;
}

QString KvoBaseUtils::getDomainUrl(bool, bool)
{
    QString address = KvoEngine::CoreEngine::instance()->webHost();
    while (address.endsWith(QLatin1Char('/')))
        address.chop(1);
    return address;
}

bool KvoBaseUtils::isWebAddress(const QString &text)
{
    static const QRegularExpression partOfAddress(QStringLiteral("[.:/]"));
    // Even the single word "hello" becomes an address with a host here, hence the test for a dot,
    // colon or slash in the text.
    const QUrl address = QUrl::fromUserInput(text);
    return text.contains(partOfAddress) && (!address.host().isEmpty() || address.isLocalFile());
}

QJsonObject KvoBaseUtils::stringToJsonObject(const QString &text)
{
    return QJsonDocument::fromJson(text.toUtf8()).object();
}

QString KvoBaseUtils::jsonObjectToString(const QJsonObject &object)
{
    return QString::fromUtf8(QJsonDocument(object).toJson(QJsonDocument::Compact));
}

QScreen *KvoBaseUtils::screen(const QPoint &pos, bool *found)
{
    QScreen *screen = QGuiApplication::screenAt(pos);
    if (found)
        *found = screen;
    return screen ? screen : QGuiApplication::primaryScreen();
}

QString KvoBaseUtils::createUuid()
{
    return QUuid::createUuid().toString(QUuid::WithoutBraces);
}
