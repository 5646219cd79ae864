/*
 * Turns a board into the bytes of a file and back. Writing turns the edits into records, numbers
 * the pictures as it meets them, and puts out the head and table once the size and checksum of
 * each part are known. Reading goes the other way: the table has to fit the size of the file
 * before a part is read, each part has to match its checksum, and the pictures are joined to the
 * edits by number at the end. Pictures are decoded on other threads meanwhile. The result is a
 * whole board or nothing.
 */
#include "edbfile.h"

#include "checksum.h"

#include <QBuffer>
#include <QJsonDocument>
#include <QtConcurrent>
#include <QtEndian>

#include <algorithm>

namespace {

constexpr int NumberSize = 4;
constexpr int TableEntrySize = 3 * NumberSize;
constexpr int LongestSide = 1000000;
constexpr int MostPages = 1000;

// These numbers stand in the files, so changing one makes existing files unreadable.
enum Kind : quint32 { Description = 1, Edits = 2, Picture = 3 };

// Of the table.
struct Entry
{
    quint32 kind;
    quint32 size;
    quint32 checksum;
};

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
    // Shares the data of the array, but an array that is itself a view still needs its source to
    // live.
    explicit Bytes(const QByteArray &bytes)
        : m_bytes(bytes)
    { }

    QByteArray take(quint32 size)
    {
        // Compared with what is left instead of added to m_at, so that a huge size from a damaged
        // file can't overflow.
        if (!m_ok || size > quint32(m_bytes.size() - m_at)) {
            m_ok = false;
            return {};
        }
        m_at += int(size);
        // A view without a copy, valid only as long as the bytes it was taken from. m_at has
        // already moved on, hence the step back.
        return QByteArray::fromRawData(m_bytes.constData() + m_at - size, int(size));
    }

    quint32 number()
    {
        const QByteArray bytes = take(NumberSize);
        return m_ok ? qFromLittleEndian<quint32>(bytes.constData()) : 0;
    }

    bool ok() const { return m_ok; }
    // Also true after a fault, so that loops end; ask ok() afterwards to tell the two apart.
    bool atEnd() const { return !m_ok || m_at == m_bytes.size(); }

private:
    const QByteArray m_bytes;
    int m_at = 0;
    bool m_ok = true;
};

QByteArray describe(const EdbFile &file)
{
    QJsonObject description = {{QStringLiteral("width"), file.page.width()},
        {QStringLiteral("height"), file.page.height()}, {QStringLiteral("pages"), file.pages},
        {QStringLiteral("angle"), file.angle}, {QStringLiteral("background"), file.background}};
    // Without the key, reading gets an invalid colour again, which stands for none of its own.
    if (file.color.isValid())
        description.insert(QStringLiteral("color"), file.color.name());
    return QJsonDocument(description).toJson(QJsonDocument::Compact);
}

bool readDescription(const QByteArray &bytes, EdbFile &file)
{
    const QJsonDocument document = QJsonDocument::fromJson(bytes);
    // What is missing or no whole number becomes -1 and fails the ranges below.
    const auto number = [&document](const char *key) { return document[QLatin1String(key)].toInt(-1); };
    file.page = QSize(number("width"), number("height"));
    file.pages = number("pages");
    file.angle = number("angle");
    file.background = document[QLatin1String("background")].toObject();
    file.color = QColor(document[QLatin1String("color")].toString());

    // The fields are already filled in when this fails, so the caller has to throw the board away.
    // An angle of 270 passes, 45 and 360 don't.
    const auto within = [](int value, int most) { return value >= 1 && value <= most; };
    return document.isObject() && within(file.page.width(), LongestSide)
        && within(file.page.height(), LongestSide) && within(file.pages, MostPages) && file.angle >= 0
        && file.angle < 360 && file.angle % 90 == 0;
}

bool readEdits(const QByteArray &bytes, QVector<BoardEdit> &edits)
{
    Bytes records(bytes);
    while (!records.atEnd()) {
        // A length that is cut off reads as 0, and the record then comes out empty.
        const std::optional<BoardEdit> edit = fromRecord(records.take(records.number()));
        if (!edit || edits.size() == BoardLimits::FileEdits)
            return false;
        edits.append(*edit);
    }
    // The loop also ends at a fault, and a cut record must not pass for the end.
    return records.ok();
}

// Each picture comes once, however often it shows.
quint32 numberOf(const BoardPicturePointer &picture, QVector<BoardPicturePointer> &pictures)
{
    // Compares pointers, not contents. Edits that place A, B and A get 0, 1 and 0, and the file
    // holds two pictures.
    int number = pictures.indexOf(picture);
    if (number < 0) {
        number = pictures.size();
        pictures.append(picture);
    }
    return quint32(number);
}

bool findPictures(QVector<BoardEdit> &edits, const QVector<BoardPicturePointer> &pictures)
{
    for (BoardEdit &edit : edits) {
        auto *placed = std::get_if<PlacePicture>(&edit);
        if (!placed)
            continue;
        // The number comes from the file: with two pictures, 0 and 1 are good and 2 is refused.
        if (placed->number >= quint32(pictures.size()))
            return false;
        placed->picture = pictures.at(int(placed->number));
    }
    return true;
}

// The parts that follow in the file; nothing when those aren't what it holds.
std::optional<QVector<Entry>> readTable(QIODevice &file)
{
    const QByteArray headBytes = file.read(EdbFile::Signature.size() + 2 * NumberSize);
    Bytes head(headBytes);
    const bool isBoard = head.take(quint32(EdbFile::Signature.size())) == EdbFile::Signature;
    const quint32 size = head.number();
    const quint32 check = head.number();
    // The size is held against the rest of the file before anything of that length is read.
    // Entries take 12 bytes, so 36 is a table of three parts and 40 is none.
    if (!isBoard || !head.ok() || size % TableEntrySize != 0 || size > file.size() - file.pos())
        return std::nullopt;
    const QByteArray tableBytes = file.read(size);
    if (checksum(tableBytes) != check)
        return std::nullopt;

    QVector<Entry> entries;
    qint64 end = file.pos();
    for (Bytes table(tableBytes); !table.atEnd();) {
        // Braces evaluate from left to right, which keeps the three numbers in the order of the
        // file; the arguments of a function call would not promise that.
        Entry entry{table.number(), table.number(), table.number()};
        end += entry.size;
        entries.append(entry);
    }
    // A head of 16 bytes, a table of 36 and parts of 100, 200 and 300 need a file of exactly 652.
    // The sum has 64 bits, so large sizes can't wrap round to a fitting one.
    if (end != file.size())
        return std::nullopt;
    return entries;
}

// Runs on another thread. Null stands for both bytes that make no picture and a wrong checksum.
BoardPicturePointer checkedPicture(const QByteArray &bytes, quint32 check)
{
    const BoardPicturePointer picture = BoardPicture::fromBytes(bytes);
    return picture && picture->checksum() == check ? picture : nullptr;
}

} // namespace

const QByteArray EdbFile::Signature("KVOEDB\n\x01", 8);

bool EdbFile::write(QIODevice &file) const
{
    QVector<BoardPicturePointer> pictures;
    QByteArray records;
    // A copy of each edit, since the number is set in it while the board stays as it is. The
    // number counts only within this file.
    for (BoardEdit edit : edits) {
        if (auto *placed = std::get_if<PlacePicture>(&edit))
            placed->number = numberOf(placed->picture, pictures);
        const QByteArray record = toRecord(edit);
        append(records, quint32(record.size()));
        records.append(record);
    }

    QByteArray table;
    const auto list = [&table](Kind kind, const QByteArray &part, quint32 checksum) {
        append(table, kind);
        append(table, quint32(part.size()));
        append(table, checksum);
    };
    const QByteArray description = describe(*this);
    list(Description, description, checksum(description));
    list(Edits, records, checksum(records));
    // Has to keep the order of the list, as a picture's place among the parts is its number.
    for (const BoardPicturePointer &picture : qAsConst(pictures))
        list(Picture, picture->bytes(), picture->checksum());

    QByteArray head = Signature;
    append(head, quint32(table.size()));
    append(head, checksum(table));
    const auto isWritten = [&file](const QByteArray &bytes) { return file.write(bytes) == bytes.size(); };
    // Stops at the first part that isn't written in full; what came before it is then already in
    // the file.
    return isWritten(head + table + description) && isWritten(records)
        && std::all_of(pictures.begin(), pictures.end(),
            [&](const BoardPicturePointer &picture) { return isWritten(picture->bytes()); });
}

std::optional<EdbFile> EdbFile::read(QIODevice &file)
{
    const std::optional<QVector<Entry>> entries = readTable(file);
    if (!entries)
        return std::nullopt;

    EdbFile board;
    bool isDescribed = false;
    QVector<QFuture<BoardPicturePointer>> checks; // while the next ones are read
    for (const Entry &entry : *entries) {
        const QByteArray part = file.read(entry.size);
        if (quint32(part.size()) != entry.size)
            return std::nullopt;
        if (entry.kind == Picture) {
            // The task keeps its own share of the bytes, so the loop can read on, and an early
            // return may leave it running.
            checks.append(QtConcurrent::run(checkedPicture, part, entry.checksum));
            continue;
        }
        if (checksum(part) != entry.checksum)
            return std::nullopt;
        // A second description after a good one falls through to the refusal below, like an
        // unknown kind.
        if (entry.kind == Description && !isDescribed)
            isDescribed = readDescription(part, board);
        else if (entry.kind != Edits || !readEdits(part, board.edits))
            return std::nullopt;
    }

    QVector<BoardPicturePointer> pictures;
    // In the order of the file, whichever is ready first; result() waits where it must.
    for (const QFuture<BoardPicturePointer> &check : qAsConst(checks))
        pictures.append(check.result());
    if (!isDescribed || pictures.contains(nullptr) || !findPictures(board.edits, pictures))
        return std::nullopt;
    return board;
}

QByteArray EdbFile::toBytes() const
{
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    write(buffer);
    return buffer.data();
}

std::optional<EdbFile> EdbFile::fromBytes(const QByteArray &bytes)
{
    QBuffer buffer;
    // Before open(), because QBuffer ignores new data while it is open.
    buffer.setData(bytes);
    buffer.open(QIODevice::ReadOnly);
    return read(buffer);
}

bool EdbFile::hasPictures() const
{
    return std::any_of(edits.begin(), edits.end(),
        [](const BoardEdit &edit) { return std::holds_alternative<PlacePicture>(edit); });
}
