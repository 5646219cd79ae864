#pragma once

#include <QMetaType>
#include <QSharedPointer>
#include <QVariant>

#include <array>

// Values that travel with a request and come back with its notices; only who made them knows their meaning.
class OpaqueCommonPod final
{
public:
    explicit OpaqueCommonPod(const QVariant &first = {}, const QVariant &second = {},
        const QVariant &third = {}, const QVariant &fourth = {}, const QVariant &fifth = {},
        const QVariant &sixth = {}, const QVariant &seventh = {}, const QVariant &eighth = {})
        : m_values{first, second, third, fourth, fifth, sixth, seventh, eighth}
    { }

    // Position 0 to 7.
    const QVariant &value(int position) const { return m_values.at(position); }
    void setValue(int position, const QVariant &value) { m_values.at(position) = value; }

    const QVariant &first() const { return value(0); }
    const QVariant &second() const { return value(1); }

private:
    std::array<QVariant, 8> m_values;
};

Q_DECLARE_METATYPE(QSharedPointer<OpaqueCommonPod>)
