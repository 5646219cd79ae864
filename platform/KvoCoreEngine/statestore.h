#pragma once

#include <QHash>
#include <QObject>
#include <QPointer>
#include <QSharedPointer>

#include <functional>

// Which windows of the learning management system are open in the class; the client reads it.
class InRoomLMSWindowStatePod final
{
public:
    void setIsLMSWindowOpened(bool on) { m_lms = on; }
    void setIsHomeworkWindowOpened(bool on) { m_homework = on; }
    void setIsExamWindowOpened(bool on) { m_exam = on; }

    bool isLMSWindowOpened() const { return m_lms; }
    bool isHomeworkWindowOpened() const { return m_homework; }
    bool isExamWindowOpened() const { return m_exam; }

private:
    bool m_lms = false;
    bool m_homework = false;
    bool m_exam = false;
};

// What the client keeps for parts that don't know each other. GUI thread only.
class StateStore final : public QObject
{
    Q_OBJECT

public:
    static StateStore &instance();

    QSharedPointer<InRoomLMSWindowStatePod> getInRoomLMSWindowState() const { return m_lmsWindows; }

    // Runs the last action given under an id within the time, which counts from the first. Dropped when the
    // context goes: pass whatever the action works on.
    void bufferActionById(const QString &id, std::function<void()> action, int ms, QObject *context);

private:
    struct Buffered
    {
        QPointer<QObject> context;
        std::function<void()> action;
    };

    StateStore() = default;

    void run(const QString &id);

    const QSharedPointer<InRoomLMSWindowStatePod> m_lmsWindows
        = QSharedPointer<InRoomLMSWindowStatePod>::create();
    QHash<QString, Buffered> m_buffered;
};
