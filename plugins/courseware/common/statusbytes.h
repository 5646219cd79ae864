#pragma once

#include <QByteArray>
#include <QString>
#include <QtEndian>
#include <QVector>

// Writes the fields of a status: little-endian numbers, UTF-8 texts with a zero byte at the end.
class StatusWriter final
{
public:
    StatusWriter &int32(qint32 value) { return number(value); }
    StatusWriter &uint32(quint32 value) { return number(value); }
    StatusWriter &int64(qint64 value) { return number(value); }
    StatusWriter &uint64(quint64 value) { return number(value); }
    StatusWriter &uint16(quint16 value) { return number(value); }
    StatusWriter &uint8(quint8 value) { return number(value); }
    StatusWriter &float32(float value) { return number(value); }
    StatusWriter &float64(double value) { return number(value); }
    StatusWriter &boolean(bool value) { return number<quint8>(value ? 1 : 0); }
    StatusWriter &text(const QString &value);
    StatusWriter &bytes(const QByteArray &value); // preceded by their number, an int32
    // Writes nothing: one member may change what follows while another one changes what stands before.
    StatusWriter &apart();

    const QByteArray &data() const { return m_data; }

    // With what another member has changed of it since before, but for what this one has changed himself.
    // Only what is apart can be told apart, and nothing is taken of what has other fields.
    QByteArray merged(const QByteArray &before, const QByteArray &theirs) const;

private:
    static constexpr char Text = 't', Bytes = 'b', Apart = '|';

    template <class T>
    StatusWriter &number(T value)
    {
        char little[sizeof value];
        qToLittleEndian(value, little);
        m_data.append(little, sizeof value);
        m_fields.append(char(sizeof value));
        return *this;
    }

    QVector<QByteArray> split(const QByteArray &status) const;

    QByteArray m_data;
    QByteArray m_fields; // what they are, or the size of a number
};

// Reads them back. Bytes come from other members: nothing is ever read past the end. After the first field
// that does not fit, ok() is false and every further field reads as zero or empty. Read all fields, test
// ok(), then apply.
class StatusReader final
{
public:
    explicit StatusReader(const QByteArray &data);

    qint32 int32() { return number<qint32>(); }
    quint32 uint32() { return number<quint32>(); }
    qint64 int64() { return number<qint64>(); }
    quint64 uint64() { return number<quint64>(); }
    quint16 uint16() { return number<quint16>(); }
    quint8 uint8() { return number<quint8>(); }
    float float32() { return number<float>(); } // may be infinite or no number at all
    double float64() { return number<double>(); }
    bool boolean() { return number<quint8>() == 1; } // kinds that take any byte but 0 read the byte
    QString text(); // needs its zero byte
    QByteArray bytes();
    void skip(int size) { take(size); }

    bool ok() const { return m_ok; }
    bool atEnd() const { return m_position == m_data.size(); }
    int position() const { return m_position; }
    QByteArray rest() const { return m_data.mid(m_position); }

private:
    template <class T>
    T number()
    {
        if (!take(sizeof(T)))
            return 0;
        return qFromLittleEndian<T>(m_data.constData() + m_position - sizeof(T));
    }

    bool take(int size);

    const QByteArray m_data;
    int m_position = 0;
    bool m_ok = true;
};
