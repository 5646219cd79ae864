/*
 * Derives the record by which clients open a file from its name, and for ".ts" also from its first
 * bytes. Both ways end in recordOf(), which enters the file's own percent-encoded name as the
 * address of each output. ofVersion() relies on that form: it finds these addresses by comparing
 * them and puts versioned ones in their place.
 */
#include "filerecord.h"

#include <KvoBase/contentversion.h>

#include <QFile>
#include <QFileInfo>
#include <QHash>
#include <QMimeDatabase>
#include <QUrl>

// Large disks have few kinds of files.
static QMimeType typeOf(const QString &name)
{
    thread_local QHash<QString, QMimeType> known; // by suffix
    const QString suffix = QFileInfo(name).suffix();
    if (known.contains(suffix))
        return known.value(suffix);
    const QMimeType type = QMimeDatabase().mimeTypeForFile(name, QMimeDatabase::MatchExtension);
    // Without a suffix the whole name may decide, as with "Makefile", and all such names would
    // share one entry.
    if (!suffix.isEmpty())
        known.insert(suffix, type);
    return type;
}

static QString addressOf(const QString &name)
{
    return QString::fromLatin1(QUrl::toPercentEncoding(name));
}

// The file itself is what came of it.
static QJsonObject recordOf(const QString &name, const QMimeType &mimeType)
{
    const QString path = addressOf(name);
    const auto record = [](const char *type, const char *output, const QJsonObject &values) {
        return QJsonObject{{QStringLiteral("kvoFileType"), QLatin1String(type)},
            {QStringLiteral("output"), QJsonObject{{QLatin1String(output), values}}}};
    };
    const QJsonObject file{{QStringLiteral("path"), path}};

    const QString suffix = QFileInfo(name).suffix();
    // These suffixes are told by name, before the MIME type is asked at all.
    if (suffix == QLatin1String("edlink") || suffix == QLatin1String("egame"))
        return record("kvo-text", "SIZELIMITED",
            {{QStringLiteral("path"), path}, {QStringLiteral("sourceType"), suffix}});
    if (suffix == QLatin1String("edb"))
        return record("kvo-edb", "MIGRATION", file);
    if (mimeType.inherits(QStringLiteral("application/pdf")))
        return record("kvo-pdf", "NOOP", file);
    // Has to stand before the test for "image/", which would take these types as well. They get an
    // empty record.
    static const QStringList unreadable{QStringLiteral("image/heif"), QStringLiteral("image/avif")};
    if (unreadable.contains(mimeType.name()))
        return {};
    if (mimeType.name().startsWith(QLatin1String("image/")))
        return record(
            "kvo-image", "IMAGE", {{QStringLiteral("midsize"), path}, {QStringLiteral("large"), path}});
    if (mimeType.name().startsWith(QLatin1String("audio/")))
        return record("kvo-audio", "MP396K", file);
    if (mimeType.name().startsWith(QLatin1String("video/")))
        return record("kvo-video", "V360P", file);
    // Comes last because inherits() also takes in derived types: SVG descends from plain text by
    // way of XML, but has to be an image.
    if (mimeType.inherits(QStringLiteral("text/plain")))
        return record("kvo-text", "SIZELIMITED", file);
    return {};
}

QJsonObject FileRecord::ofName(const QString &name)
{
    return recordOf(name, typeOf(name));
}

// Packets of a film's stream begin with the same byte each.
static bool isFilmStream(const QString &path)
{
    constexpr int PacketSize = 188;
    constexpr char Start = 0x47;
    QFile file(path);
    // One byte more than a packet, so that the last byte read is the first of the second packet. A
    // file that is shorter or can't be opened is no stream.
    const QByteArray begin = file.open(QIODevice::ReadOnly) ? file.read(PacketSize + 1) : QByteArray();
    return begin.size() > PacketSize && begin.front() == Start && begin.back() == Start;
}

QJsonObject FileRecord::ofFile(const QString &path)
{
    const QString name = QFileInfo(path).fileName();
    // The suffix is tested first, so that other files needn't be opened. The film's type is passed
    // on directly, as typeOf() knows just one type for each suffix.
    const bool isFilm = name.endsWith(QLatin1String(".ts"), Qt::CaseInsensitive) && isFilmStream(path);
    return isFilm ? recordOf(name, QMimeDatabase().mimeTypeForName(QStringLiteral("video/mp2t")))
                  : ofName(name);
}

QJsonObject FileRecord::ofVersion(QJsonObject record, const QString &fileName, const QByteArray &version)
{
    const QString address = addressOf(fileName);
    const QString versionAddress = withVersion(QUrl(address), version).toString(QUrl::FullyEncoded);
    const QString output = QStringLiteral("output");
    QJsonObject outputs = record.value(output).toObject();
    for (auto values = outputs.begin(); values != outputs.end(); ++values) {
        QJsonObject addresses = values->toObject();
        for (auto value = addresses.begin(); value != addresses.end(); ++value) {
            // Only the file's whole address is replaced. For "a b.pdf" that is "a%20b.pdf", while
            // "a%20b.pdf/1.png" stays: it is another file, which this version says nothing about.
            if (value->toString() == address)
                *value = versionAddress;
        }
        *values = addresses;
    }
    record.insert(output, outputs);
    return record;
}
