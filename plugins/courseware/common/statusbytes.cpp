#include "statusbytes.h"

StatusWriter &StatusWriter::text(const QString &value)
{
    QByteArray utf8 = value.toUtf8();
    utf8.replace('\0', QByteArray());
    m_data.append(utf8).append('\0');
    return *this;
}

StatusWriter &StatusWriter::bytes(const QByteArray &value)
{
    int32(value.size());
    m_data.append(value);
    return *this;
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
