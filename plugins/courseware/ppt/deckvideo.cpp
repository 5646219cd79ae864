/*
 * Turns the JSON description of a video into a DeckVideo. Text that can't be parsed gives nullopt,
 * but a missing field only becomes an empty string.
 */
#include "deckvideo.h"

#include <QDebug>
#include <QJsonDocument>
#include <QJsonObject>
#include <QStringList>

namespace {

constexpr QSize DefaultSize(200, 120);

QSize sizeOf(const QString &resolution)
{
    // "640x360" gives 640 by 360, while "640", "640x0" and "1x2x3" all fall back to the default.
    const QStringList sides = resolution.split(QLatin1Char('x'));
    const QSize size(sides.value(0).toInt(), sides.value(1).toInt());
    return sides.size() == 2 && size.width() > 0 && size.height() > 0 ? size : DefaultSize;
}

} // namespace

std::optional<DeckVideo> DeckVideo::read(const QString &json)
{
    const QJsonDocument document = QJsonDocument::fromJson(json.toUtf8());
    if (document.isNull()) {
        qWarning() << "A video of the deck is not played, its description can't be read";
        return std::nullopt;
    }
    const QJsonObject video = document.object();
    const auto text = [&video](const char *name) { return video.value(QLatin1String(name)).toString(); };
    return DeckVideo{text("filename"), text("fileUrl"), text("thumbnail"), sizeOf(text("resolution"))};
}
