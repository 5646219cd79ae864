// From the detail of a file to the signal that opens it, one operation a type. The outputs that a type needs
// are there: see typeOf().

#include "coursewarefiledetail.h"

#include "common/onlinedoctoken.h"
#include "common/textid.h"
#include "m3u8info.h"

#include <KvoBase/kvosettings.h>

namespace {

constexpr double WidestContent = 640;
constexpr double NarrowestContent = 210;

// The size in which slides and videos first show.
QSize fitContentSize(QSize size)
{
    if (size.isEmpty())
        size = QSize(1, 1);
    if (size.width() > WidestContent)
        return size * (WidestContent / size.width());
    if (size.width() < NarrowestContent)
        return size * (NarrowestContent / size.width());
    return size;
}

QSize resolutionOf(const QString &text)
{
    const QStringList sides = text.split(QLatin1Char('x'));
    if (sides.size() != 2)
        return QSize(480, 360);
    return QSizeF(sides[0].toDouble(), sides[1].toDouble()).toSize();
}

} // namespace

QString CoursewareFileDetail::Resolved::urlOf(const QString &name, const QString &member) const
{
    return path + textOf(output(name), member);
}

QString CoursewareFileDetail::Resolved::firstOutput(const QStringList &names) const
{
    for (const QString &name : names) {
        if (outputs.contains(name))
            return name;
    }
    return QString();
}

void CoursewareFileDetail::parsePdfFile(const Resolved &file)
{
    emit signalPdfFile(file.key, file.urlOf(file.firstOutput({"NOOP", "SHRINK"})), m_context);
}

void CoursewareFileDetail::parseConvertedPdf(const Resolved &file)
{
    emit signalPdfFile(file.key, file.urlOf(QStringLiteral("PDF")), m_context);
}

void CoursewareFileDetail::parseTextFile(const Resolved &file)
{
    const QString output = QStringLiteral("SIZELIMITED");
    const QString url = file.urlOf(output);
    const QString sourceType = textOf(file.output(output), QStringLiteral("sourceType"));

    if (sourceType == QLatin1String("edlink"))
        emit signalEdlinkFile(file.key, url);
    else if (sourceType == QLatin1String("egame"))
        emit signalEgameFile(file.key, url);
    else if (file.key.fileSize > LargestPlainText)
        emit signalFileError(file.key, 0, 0, trId("ID_NewChat_FileSizeOver"));
    else
        emit signalTextFile(file.key, url);
}

void CoursewareFileDetail::parseDocumentFile(const Resolved &file)
{
    const FileKey key = file.key;
    const QString path = textOf(file.outputs, QStringLiteral("path"));
    const quint64 sourceId = numberOf(file.outputs, QStringLiteral("sourceId"));
    const quint64 authorUid = numberOf(file.outputs, QStringLiteral("authorUid"));

    askOnlineDocPermission(
        this, textOf(file.outputs, QStringLiteral("fileKey")), [=](const QJsonObject &info, int permission) {
            if (permission == 1)
                qInfo() << "data---->" << info.keys(); // the values open the document
            else
                qWarning() << "parseDocumentFile:" << permission;
            emit signalDocumentFile(key, info, path, sourceId, authorUid, permission);
        });
}

void CoursewareFileDetail::parseExcelFile(const Resolved &file)
{
    emit signalExcelFile(file.key,
        file.urlOf(QStringLiteral("HTML5"), QStringLiteral("rootPath")) + QStringLiteral("/index.html"));
}

void CoursewareFileDetail::parsePptFile(const Resolved &file, PlayerKind kind)
{
    const QJsonObject deck = file.output(QStringLiteral("HTML5"));
    const QSize size = fitContentSize(
        QSize(deck.value(QStringLiteral("width")).toInt(), deck.value(QStringLiteral("height")).toInt()));
    const QString root = file.urlOf(QStringLiteral("HTML5"), QStringLiteral("rootPath"));
    const QString page = root + QStringLiteral("/index.html");
    const int totalPage = deck.value(QStringLiteral("pageNumber")).toInt();

    switch (kind) {
    case PlainDeck:
        emit signalH5pptFile(file.key, page, size, totalPage);
        break;
    case DeckV10:
        emit signalH5pptV10File(file.key, page, size, totalPage);
        break;
    case IpptDeck:
        emit signalH5IpptFile(file.key, root, size, totalPage, textOf(deck, QStringLiteral("playVersion")));
        break;
    case EpptDeck: // see parseEpptFile()
        break;
    }
}

// Gets the outer record: address and key of the deck stand beside its outputs.
void CoursewareFileDetail::parseEpptFile(const Resolved &file)
{
    const QString output = QStringLiteral("output");
    const QJsonObject outputs = file.outputs.contains(output) ? file.output(output) : file.outputs;
    const QJsonObject deck = outputs.value(QStringLiteral("HTML5")).toObject();
    const QSize size(deck.value(QStringLiteral("width")).toVariant().toInt(),
        deck.value(QStringLiteral("height")).toVariant().toInt());
    emit signalH5EpptFile(file.key, textOf(file.outputs, QStringLiteral("source")), fitContentSize(size),
        textOf(file.outputs, QStringLiteral("fileKey")));
}

void CoursewareFileDetail::parseVideoFile(const Resolved &file)
{
    const QString name = file.firstOutput({"V360P", "v360p"});
    const QJsonObject video = file.output(name);
    const auto playlist = [&](const QString &member) {
        return textOf(video, member).isEmpty() ? QString() : file.urlOf(name, member);
    };
    const bool offersPlaylist
        = KvoSettings::instance(QString())->getLocalThenNet(QStringLiteral("m3u8First"), true).toBool();

    const FileKey key = file.key;
    const QSize size = fitContentSize(resolutionOf(textOf(video, QStringLiteral("resolution"))));
    const QString fileUrl = file.urlOf(name);
    const QString thumbnailUrl = file.urlOf(name, QStringLiteral("thumbnail"));
    const QString m3u8Url = offersPlaylist ? playlist(QStringLiteral("m3u8")) : QString();
    const QString encryptedUrl = playlist(QStringLiteral("pm3u8"));

    if (encryptedUrl.isEmpty()) {
        emit signalVideoFile(key, fileUrl, thumbnailUrl, size, m3u8Url, QVariant());
        return;
    }

    requestVideoAccess(key, encryptedUrl, [=](const M3u8Info &access) {
        emit signalVideoFile(key, fileUrl, thumbnailUrl, size, m3u8Url, QVariant::fromValue(access));
    });
}

void CoursewareFileDetail::parseAudioFile(const Resolved &file)
{
    emit signalAudioFile(file.key, file.urlOf(file.firstOutput({"AAC96K", "MP396K"})), m_context);
}

void CoursewareFileDetail::parseImageFile(const Resolved &file)
{
    if (file.foul) {
        const bool rooted = file.replaceUrl.startsWith(QLatin1Char('/'));
        emit signalImageFile(file.key, rooted ? file.replaceUrl : QLatin1Char('/') + file.replaceUrl);
    } else {
        const QString url = file.urlOf(
            QStringLiteral("IMAGE"), m_isClassroom ? QStringLiteral("midsize") : QStringLiteral("large"));
        qInfo() << "CoursewareFileDetail::parseImageFile" << withoutQueries(url);
        emit signalImageFile(file.key, url);
    }
}

void CoursewareFileDetail::parseEdbFile(const Resolved &file)
{
    const QString url = file.urlOf(QStringLiteral("MIGRATION"));
    qInfo() << "edb preview" << withoutQueries(url) << file.key.ownerUid;
    emit signalEdbFile(file.key, url);
}

void CoursewareFileDetail::parseEdaFile(const Resolved &file)
{
    const QJsonObject app
        = jsonObjectFromString(textOf(file.output(QStringLiteral("NAN")), QStringLiteral("content")));
    const QString edaId = textOf(app, QStringLiteral("edaid"));
    const QString checkSum = textOf(app, QStringLiteral("checksum"));
    qInfo() << "eda content:" << edaId << checkSum << file.key.ownerUid;
    emit signalEdaFile(file.key, edaId, checkSum, textOf(app, QStringLiteral("edaid_v2")));
}

void CoursewareFileDetail::parseSgfFile(const Resolved &file)
{
    const QString type = textOf(file.output(QStringLiteral("NOOP")), QStringLiteral("sourceType")).toLower();
    const bool isChess = type == QLatin1String("pgn") || type == QLatin1String("fen");
    const QString confType = isChess ? QStringLiteral("pgn/fen") : type;
    const QString url = file.urlOf(QStringLiteral("NOOP"));
    qInfo() << "sgf params:" << confType << type << withoutQueries(url);
    emit signalSgfFile(file.key, confType, type, url);
}

void CoursewareFileDetail::parseContent(
    const Resolved &file, void (CoursewareFileDetail::*signal)(FileKey, QString))
{
    const QString content = textOf(file.output(QStringLiteral("NAN")), QStringLiteral("content"));
    qInfo() << "edu content:" << withoutQueries(content) << file.key.ownerUid;
    emit(this->*signal)(file.key, content);
}
