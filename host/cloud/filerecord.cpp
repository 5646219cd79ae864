#include "filerecord.h"

#include <KvoBase/wholefile.h>

#include <QJsonDocument>
#include <QMimeDatabase>
#include <QUrl>

const QString FileRecord::Suffix = QStringLiteral(".record");

namespace {

// Without one of its own: the type by the file's name, and the file itself as what came of it.
QJsonObject plainRecord(const QString &name)
{
    const QString path = QString::fromLatin1(QUrl::toPercentEncoding(name));
    const QMimeType mimeType = QMimeDatabase().mimeTypeForFile(name, QMimeDatabase::MatchExtension);
    const auto record = [](const char *type, const char *output, const QJsonObject &values) {
        return QJsonObject{{QStringLiteral("kvoFileType"), QLatin1String(type)},
            {QStringLiteral("output"), QJsonObject{{QLatin1String(output), values}}}};
    };
    const QJsonObject file{{QStringLiteral("path"), path}};

    const QString suffix = QFileInfo(name).suffix();
    if (suffix == QLatin1String("edlink") || suffix == QLatin1String("egame"))
        return record("kvo-text", "SIZELIMITED",
            {{QStringLiteral("path"), path}, {QStringLiteral("sourceType"), suffix}});
    if (suffix == QLatin1String("edb"))
        return record("kvo-edb", "MIGRATION", file);
    if (mimeType.inherits(QStringLiteral("application/pdf")))
        return record("kvo-pdf", "NOOP", file);
    if (mimeType.name().startsWith(QLatin1String("image/")))
        return record(
            "kvo-image", "IMAGE", {{QStringLiteral("midsize"), path}, {QStringLiteral("large"), path}});
    if (mimeType.name().startsWith(QLatin1String("audio/")))
        return record("kvo-audio", "MP396K", file);
    if (mimeType.name().startsWith(QLatin1String("video/")))
        return record("kvo-video", "V360P", file);
    if (mimeType.inherits(QStringLiteral("text/plain")))
        return record("kvo-text", "SIZELIMITED", file);
    return {};
}

QJsonObject keptRecord(const QFileInfo &file)
{
    return QJsonDocument::fromJson(WholeFile::read(file.filePath() + FileRecord::Suffix)).object();
}

} // namespace

QJsonObject FileRecord::of(const QFileInfo &file)
{
    const QJsonObject record = keptRecord(file);
    return record.isEmpty() ? plainRecord(file.fileName()) : record;
}

QString FileRecord::shownName(const QFileInfo &file)
{
    return keptRecord(file).value(QStringLiteral("name")).toString(file.fileName());
}

bool FileRecord::keep(const QString &path, const QJsonObject &record)
{
    return WholeFile::write(path + Suffix, QJsonDocument(record).toJson());
}
