#pragma once

#include <QString>
#include <QVariant>

// What a school has set for its classrooms.
class ClassroomConfig final
{
public:
    // Dock item of the study activity window.
    static inline const QString ButtonInRoomLMS = QStringLiteral("ButtonInRoomLMS");

    ClassroomConfig() = default;
    explicit ClassroomConfig(const QVariantMap &values)
        : m_values(values)
    { }

    // Only teachers, assistants, group leaders and whoever opened a window may close it.
    bool limitStudentsCloseCourseWare() const
    {
        return m_values.value(QStringLiteral("limitStudentsCloseCourseWare")).toBool();
    }

    QVariant getConfig(const QString &key) const { return m_values.value(key); }

private:
    QVariantMap m_values;
};
