#include "statusbytes.h"

StatusWriter &StatusWriter::text(const QString &value)
{
    QByteArray utf8 = value.toUtf8();
    utf8.replace('\0', QByteArray());
    m_data.append(utf8).append('\0');
    m_fields.append(Text);
    return *this;
}

StatusWriter &StatusWriter::bytes(const QByteArray &value)
{
    int32(value.size());
    m_data.append(value);
    m_fields.back() = Bytes;
    return *this;
}

StatusWriter &StatusWriter::apart()
{
    m_fields.append(Apart);
    return *this;
}

QByteArray StatusWriter::merged(const QByteArray &before, const QByteArray &theirs) const
{
    if (!m_fields.contains(Apart))
        return m_data;
    const QVector<QByteArray> own = split(m_data), old = split(before), changed = split(theirs);
    if (old.size() != own.size() || changed.size() != own.size())
        return m_data;
    QByteArray merged;
    for (int i = 0; i < own.size(); ++i)
        merged += own[i] == old[i] ? changed[i] : own[i];
    return merged;
}

// Into what is apart; nothing when it has other fields.
QVector<QByteArray> StatusWriter::split(const QByteArray &status) const
{
    StatusReader reader(status);
    QVector<QByteArray> parts;
    int begin = 0;
    const auto endPart = [&] {
        parts.append(status.mid(begin, reader.position() - begin));
        begin = reader.position();
    };
    for (const char field : m_fields) {
        if (field == Apart)
            endPart();
        else if (field == Text)
            reader.text();
        else if (field == Bytes)
            reader.bytes();
        else
            reader.skip(field);
    }
    endPart();
    return reader.ok() && reader.atEnd() ? parts : QVector<QByteArray>();
}

StatusReader::StatusReader(const QByteArray &data)
    : m_data(data)
{ }

QString StatusReader::text()
{
    const int end = m_ok ? m_data.indexOf('\0', m_position) : -1;
    if (end < 0) {
        m_ok = false;
        return QString();
    }
    const QString value = QString::fromUtf8(m_data.constData() + m_position, end - m_position);
    m_position = end + 1;
    return value;
}

QByteArray StatusReader::bytes()
{
    const int size = int32();
    if (!take(size))
        return QByteArray();
    return m_data.mid(m_position - size, size);
}

bool StatusReader::take(int size)
{
    if (!m_ok || size < 0 || size > m_data.size() - m_position) {
        m_ok = false;
        return false;
    }
    m_position += size;
    return true;
}
