#include "edbfile.h"

#include <QJsonDocument>
#include <QtEndian>

#include <array>

namespace {

const QByteArray Signature("KVOEDB\n\x01", 8);
constexpr int NumberSize = 4;
constexpr int TableEntrySize = 3 * NumberSize;
constexpr int LongestSide = 1000000;
constexpr int MostPages = 1000;

enum Part : quint32 { Description = 1, Edits = 2 };

quint32 crc32(const QByteArray &bytes)
{
    static const auto table = [] {
        std::array<quint32, 256> made{};
        for (quint32 byte = 0; byte < made.size(); ++byte) {
            quint32 value = byte;
            for (int bit = 0; bit < 8; ++bit)
                value = (value >> 1) ^ (value & 1 ? 0xEDB88320u : 0);
            made[byte] = value;
        }
        return made;
    }();

    quint32 crc = ~0u;
    for (const char byte : bytes)
        crc = (crc >> 8) ^ table[(crc ^ static_cast<quint8>(byte)) & 0xff];
    return ~crc;
}

void append(QByteArray &bytes, quint32 number)
{
    char little[NumberSize];
    qToLittleEndian(number, little);
    bytes.append(little, NumberSize);
}

// Takes from the front; null from the first fault on.
class Bytes
{
public:
    explicit Bytes(const QByteArray &bytes)
        : m_bytes(bytes)
    { }

    QByteArray take(quint32 size)
    {
        if (!m_ok || size > quint32(m_bytes.size() - m_at)) {
            m_ok = false;
            return {};
        }
        m_at += int(size);
        return QByteArray::fromRawData(m_bytes.constData() + m_at - size, int(size));
    }

    quint32 number()
    {
        const QByteArray bytes = take(NumberSize);
        return m_ok ? qFromLittleEndian<quint32>(bytes.constData()) : 0;
    }

    bool ok() const { return m_ok; }
    bool atEnd() const { return !m_ok || m_at == m_bytes.size(); }

private:
    const QByteArray m_bytes;
    int m_at = 0;
    bool m_ok = true;
};

QByteArray describe(const EdbFile &file)
{
    return QJsonDocument(
        {{QStringLiteral("width"), file.page.width()}, {QStringLiteral("height"), file.page.height()},
            {QStringLiteral("pages"), file.pages}, {QStringLiteral("angle"), file.angle},
            {QStringLiteral("background"), file.background}})
        .toJson(QJsonDocument::Compact);
}

bool readDescription(const QByteArray &bytes, EdbFile &file)
{
    const QJsonDocument document = QJsonDocument::fromJson(bytes);
    const auto number = [&document](const char *key) { return document[QLatin1String(key)].toInt(-1); };
    file.page = QSize(number("width"), number("height"));
    file.pages = number("pages");
    file.angle = number("angle");
    file.background = document[QLatin1String("background")].toObject();

    const auto within = [](int value, int most) { return value >= 1 && value <= most; };
    return document.isObject() && within(file.page.width(), LongestSide)
        && within(file.page.height(), LongestSide) && within(file.pages, MostPages) && file.angle >= 0
        && file.angle < 360 && file.angle % 90 == 0;
}

bool readEdits(const QByteArray &bytes, QVector<BoardEdit> &edits)
{
    Bytes records(bytes);
    while (!records.atEnd()) {
        const std::optional<BoardEdit> edit = fromRecord(records.take(records.number()));
        if (!edit)
            return false;
        edits.append(*edit);
    }
    return records.ok();
}

} // namespace

QByteArray EdbFile::toBytes() const
{
    QByteArray records;
    for (const BoardEdit &edit : edits) {
        const QByteArray record = toRecord(edit);
        append(records, quint32(record.size()));
        records.append(record);
    }

    QByteArray table;
    QByteArray parts;
    const auto add = [&](Part kind, const QByteArray &part) {
        append(table, kind);
        append(table, quint32(part.size()));
        append(table, crc32(part));
        parts.append(part);
    };
    add(Description, describe(*this));
    add(Edits, records);

    QByteArray bytes = Signature;
    append(bytes, quint32(table.size()));
    append(bytes, crc32(table));
    return bytes + table + parts;
}

std::optional<EdbFile> EdbFile::fromBytes(const QByteArray &bytes)
{
    Bytes file(bytes);
    if (file.take(quint32(Signature.size())) != Signature)
        return std::nullopt;
    const quint32 tableSize = file.number();
    const quint32 tableCheck = file.number();
    const QByteArray tableBytes = file.take(tableSize);
    if (!file.ok() || tableSize % TableEntrySize != 0 || crc32(tableBytes) != tableCheck)
        return std::nullopt;

    EdbFile read;
    bool isDescribed = false;
    Bytes table(tableBytes);
    while (!table.atEnd()) {
        const quint32 kind = table.number();
        const QByteArray part = file.take(table.number());
        if (crc32(part) != table.number() || !file.ok())
            return std::nullopt;
        if (kind == Description && !isDescribed)
            isDescribed = readDescription(part, read);
        else if (kind != Edits || !readEdits(part, read.edits))
            return std::nullopt;
    }
    if (!isDescribed || !file.atEnd())
        return std::nullopt;
    return read;
}
