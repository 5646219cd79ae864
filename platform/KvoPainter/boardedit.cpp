/*
 * Turns board edits into compact byte records and back. Each kind of edit has a fields() overload
 * that hands its members in a fixed order to a Writer, which appends them, or to a Reader, which
 * fills them in and checks them against BoardLimits. toRecord() puts version and kind in front;
 * fromRecord() checks this head, then read() picks the alternative by its number. Limits count on
 * reading only: an edit beyond them can be written but won't come back.
 */
#include "boardedit.h"

#include <QVarLengthArray>

#include <limits>

namespace {

constexpr char Version = 1;
constexpr int HeadSize = 2; // this, and which edit it is
constexpr quint64 Any = std::numeric_limits<quint32>::max();
constexpr quint64 AnyByte = std::numeric_limits<quint8>::max();

// Writer and Reader have the same operations, so the order of the fields stands only once, in fields().
// Numbers take seven bits a byte, lowest first; small ones, as most are, take one byte.
class Writer
{
public:
    template <class T>
    void number(const T &value, quint64, quint64 = 0)
    {
        // 300 becomes 0xAC 0x02: the low seven bits, 0x2C, with the high bit set because more
        // follows, then 2. The limits are there only so that fields() can make the same call on a
        // Reader.
        quint64 left = value;
        for (; left >= 0x80; left >>= 7)
            bytes.append(static_cast<char>(left | 0x80));
        bytes.append(static_cast<char>(left));
    }

    // Relative to the point before.
    void point(const QPoint &value, const QPoint &before = {})
    {
        difference(value.x() - before.x());
        difference(value.y() - before.y());
    }

    void text(const QString &value, int = 1)
    {
        const QByteArray utf8 = value.toUtf8();
        number(utf8.size(), 0);
        bytes.append(utf8.constData(), utf8.size());
    }

    template <class T, class Entry>
    void list(QVector<T> &values, int, Entry entry, int = 1)
    {
        number(values.size(), 0);
        for (T &value : values)
            entry(value);
    }

    QVarLengthArray<char, 1024> bytes;

private:
    void difference(int value)
    {
        // Folds the sign into the lowest bit, so that small negative numbers stay short too: 3
        // becomes 6 and -3 becomes 5.
        number((static_cast<quint32>(value) << 1) ^ static_cast<quint32>(value >> 31), 0);
    }
};

// Gives 0 from the first fault on; ask atEnd() last.
class Reader
{
public:
    explicit Reader(const char *begin, const char *end)
        : m_at(begin)
        , m_end(end)
    { }

    template <class T>
    void number(T &value, quint64 max, quint64 min = 0)
    {
        const quint64 read = number();
        m_ok = m_ok && min <= read && read <= max;
        value = static_cast<T>(m_ok ? read : 0);
    }

    void point(QPoint &value, const QPoint &before = {})
    {
        // A number has 63 bits at most, so the sum fits in qint64 and is checked before it is
        // narrowed to int.
        const qint64 x = before.x() + difference();
        const qint64 y = before.y() + difference();
        m_ok = m_ok && qAbs(x) <= BoardLimits::Coordinate && qAbs(y) <= BoardLimits::Coordinate;
        value = m_ok ? QPoint(x, y) : QPoint();
    }

    void text(QString &value, int min = 1)
    {
        int size = 0;
        number(size, BoardLimits::RecordBytes, min);
        m_ok = m_ok && size <= m_end - m_at; // now that the length has been read
        if (!m_ok)
            return;
        value = QString::fromUtf8(m_at, size);
        m_at += size;
        m_ok = value.size() >= min && value.size() <= BoardLimits::TextLength;
    }

    template <class T, class Entry>
    void list(QVector<T> &values, int max, Entry entry, int min = 1)
    {
        int size = 0;
        number(size, max, min);
        // Stops at the first fault, so a large count with few bytes behind it doesn't fill the
        // list with empty entries.
        for (; size > 0 && m_ok; --size) {
            values.append(T());
            entry(values.last());
        }
    }

    bool atEnd() const { return m_ok && m_at == m_end; }

private:
    quint64 number()
    {
        quint64 value = 0;
        // Nine bytes at most; running out of bytes, or a ninth that still announces more, is a
        // fault.
        for (int shift = 0; m_at != m_end && shift < 63; shift += 7) {
            const quint8 byte = *m_at++;
            value |= quint64(byte & 0x7f) << shift;
            if (byte < 0x80)
                return value;
        }
        m_ok = false;
        return 0;
    }

    qint64 difference()
    {
        const quint64 value = number();
        return static_cast<qint64>(value >> 1) ^ -static_cast<qint64>(value & 1);
    }

    const char *m_at;
    const char *m_end;
    bool m_ok = true;
};

template <class Bytes>
void fields(Bytes &bytes, BoardId &id)
{
    bytes.number(id.clock, BoardLimits::Clock, 1);
    bytes.number(id.author, Any);
}

template <class Bytes>
void fields(Bytes &bytes, BeginStroke &edit)
{
    fields(bytes, edit.id);
    bytes.number(edit.shape, AnyByte);
    bytes.number(edit.lineStyle, AnyByte);
    bytes.number(edit.size, BoardLimits::Size, 1);
    bytes.number(edit.color, Any);
    bytes.point(edit.start);
}

template <class Bytes>
void fields(Bytes &bytes, AddPoints &edit)
{
    fields(bytes, edit.id);
    // Point 0 is the start in BeginStroke, so first begins at 1. It must be read before the list,
    // whose limit depends on it: with first at 4990, up to 10 points may follow.
    bytes.number(edit.first, BoardLimits::StrokePoints - 1, 1);
    // Starts at the origin in each record, so that none needs the one before it: (100, 50) and
    // (101, 52) go in as 100, 50, 1, 2, before the signs are folded in.
    QPoint before;
    bytes.list(edit.points, BoardLimits::StrokePoints - edit.first, [&](QPoint &point) {
        bytes.point(point, before);
        before = point;
    });
}

template <class Bytes>
void fields(Bytes &bytes, PlaceText &edit)
{
    fields(bytes, edit.id);
    bytes.number(edit.size, BoardLimits::Size, 1);
    bytes.number(edit.color, Any);
    bytes.point(edit.corner);
    bytes.number(edit.width, BoardLimits::TextWidth, 1);
    bytes.text(edit.text);
}

template <class Bytes>
void fields(Bytes &bytes, ChangeText &edit)
{
    fields(bytes, edit.id);
    fields(bytes, edit.time);
    bytes.number(edit.size, BoardLimits::Size, 1);
    bytes.number(edit.color, Any);
    fields(bytes, edit.before);
    // May be empty, as gone may be: some edits just add letters, others just take them away.
    bytes.text(edit.text, 0);
    const auto run = [&](ChangeText::Run &run) {
        fields(bytes, run.first);
        bytes.number(run.count, BoardLimits::TextLetters, 1);
    };
    bytes.list(edit.gone, BoardLimits::ListLength, run, 0);
}

template <class Bytes>
void fields(Bytes &bytes, RubOut &edit)
{
    bytes.list(edit.parts, BoardLimits::ListLength, [&](RubOut::Part &part) {
        fields(bytes, part.id);
        bytes.number(part.span.from, Any);
        // from has to be read first, as it is the lower limit here: a span that ends before it
        // begins is a fault.
        bytes.number(part.span.to, Any, part.span.from);
    });
}

template <class Bytes>
void fields(Bytes &bytes, RemoveItems &edit)
{
    bytes.list(edit.ids, BoardLimits::ListLength, [&](BoardId &id) { fields(bytes, id); });
}

template <class Bytes>
void fields(Bytes &bytes, MarkSaved &edit)
{
    bytes.list(edit.ids, BoardLimits::ListLength, [&](BoardId &id) { fields(bytes, id); });
}

template <class Bytes>
void fields(Bytes &bytes, SettleBoard &edit)
{
    bytes.text(edit.fingerprint);
}

template <class Bytes>
void fields(Bytes &bytes, MoveItems &edit)
{
    fields(bytes, edit.time);
    bytes.list(edit.places, BoardLimits::ListLength, [&](MoveItems::Place &place) {
        fields(bytes, place.id);
        bytes.point(place.offset);
    });
}

template <class Bytes>
void fields(Bytes &bytes, PlacePicture &edit)
{
    fields(bytes, edit.id);
    bytes.point(edit.corner);
    bytes.point(edit.opposite, edit.corner);
    // The picture itself isn't written; an edit that has been read carries just this number.
    bytes.number(edit.number, Any);
}

template <class Bytes>
void fields(Bytes &bytes, TurnPicture &edit)
{
    fields(bytes, edit.time);
    bytes.number(edit.quarters, 3);
}

// The variant's alternative of that number, read from the rest of the record.
template <std::size_t Kind = 0>
std::optional<BoardEdit> read(std::size_t kind, Reader &reader)
{
    // Counts Kind up until it meets the number, which turns a value known at run time into a type.
    // A number past the last alternative ends with nothing.
    if constexpr (Kind < std::variant_size_v<BoardEdit>) {
        if (kind != Kind)
            return read<Kind + 1>(kind, reader);

        std::variant_alternative_t<Kind, BoardEdit> edit;
        fields(reader, edit);
        if (reader.atEnd())
            return edit;
    }
    return std::nullopt;
}

} // namespace

QByteArray toRecord(BoardEdit edit)
{
    Writer writer;
    writer.bytes.append(Version);
    // The index is part of the format: new alternatives belong at the end of BoardEdit, or records
    // already written would be read as other edits.
    writer.bytes.append(static_cast<char>(edit.index()));
    std::visit([&writer](auto &value) { fields(writer, value); }, edit);
    return QByteArray(writer.bytes.constData(), writer.bytes.size());
}

// Measures version, kind and id, which works only while fields() for AddPoints puts the id first.
// Clock 300 and author 5 give 2 + 2 + 1 = 5.
int keySizeOf(const AddPoints &edit)
{
    Writer writer;
    BoardId id = edit.id;
    fields(writer, id);
    return HeadSize + writer.bytes.size();
}

std::optional<BoardEdit> fromRecord(const QByteArray &record)
{
    if (record.size() < HeadSize || record.size() > BoardLimits::RecordBytes || record.at(0) != Version)
        return std::nullopt;

    Reader reader(record.begin() + HeadSize, record.end());
    return read(static_cast<quint8>(record.at(1)), reader);
}
