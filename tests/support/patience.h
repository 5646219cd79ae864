#pragma once

#include <QDeadlineTimer>
#include <QJsonValue>
#include <QTest>
#include <QTimer>

// For what should happen: how long that takes on a machine at ten times its load. Every test includes this,
// so that also QTRY_VERIFY and its like wait as long. What should not happen has limits of its own.
// Whoever works at one test shortens it: QUARNEL_PATIENCE=5 waits for five seconds.
inline const int Patience = [] { // ms
    const int seconds = qEnvironmentVariableIntValue("QUARNEL_PATIENCE");
    return (seconds > 0 ? seconds : 45) * 1000;
}();

// As QTest::qWaitFor(), which stops for 10 ms at least: members act at the pace of a very quick hand.
template <typename Condition>
bool waitUntil(const Condition &isTrue, int timeout = Patience)
{
    return QTest::qWaitFor(isTrue, timeout);
}

// For messages alone, which may follow each other as fast as they can.
template <typename Condition>
bool waitForEvent(const Condition &hasCome)
{
    QTimer patience;
    patience.setSingleShot(true);
    patience.start(Patience);
    while (!hasCome()) {
        if (!patience.isActive())
            return false;
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
    return true;
}

#undef QTRY_VERIFY
#undef QTRY_VERIFY2
#undef QTRY_COMPARE
#define QTRY_VERIFY(expression) QTRY_VERIFY_WITH_TIMEOUT((expression), Patience)
#define QTRY_VERIFY2(expression, message) QTRY_VERIFY2_WITH_TIMEOUT((expression), (message), Patience)
#define QTRY_COMPARE(expression, expected) QTRY_COMPARE_WITH_TIMEOUT((expression), expected, Patience)

// Qt gives a window five seconds.
#define qWaitForWindowActive(window) qWaitForWindowActive(window, Patience)
#define qWaitForWindowExposed(window) qWaitForWindowExposed(window, Patience)

// By the clock: Qt counts only its own pauses, not how long the expression takes, and goes on for twice as
// long to tell what would have been enough. And what was seen once counts: Qt looks a second time, when a
// page may just load again. So the check only tells what is wrong.
#undef QTRY_VERIFY2_WITH_TIMEOUT
#undef QTRY_VERIFY_WITH_TIMEOUT
#undef QTRY_COMPARE_WITH_TIMEOUT
#define QTRY_VERIFY_WITH_TIMEOUT(expression, timeout)                                                        \
    QTRY_UNTIL(                                                                                              \
        bool(expression), qtrySeen, timeout, QTest::qVerify(qtrySeen, #expression, "", __FILE__, __LINE__))
#define QTRY_VERIFY2_WITH_TIMEOUT(expression, message, timeout)                                              \
    QTRY_UNTIL(bool(expression), qtrySeen, timeout,                                                          \
        QTest::qVerify(qtrySeen, #expression, message, __FILE__, __LINE__))
#define QTRY_COMPARE_WITH_TIMEOUT(expression, expected, timeout)                                             \
    QTRY_UNTIL(valueOf(expression), qtrySeen == (expected), timeout,                                         \
        QTest::qCompare(qtrySeen, expected, #expression, #expected, __FILE__, __LINE__))
#define QTRY_UNTIL(value, condition, timeout, check)                                                         \
    do {                                                                                                     \
        for (const QDeadlineTimer qtryDeadline(timeout);; QTest::qWait(50)) {                                \
            const auto qtrySeen = value;                                                                     \
            if (condition)                                                                                   \
                break;                                                                                       \
            if (!qtryDeadline.hasExpired())                                                                  \
                continue;                                                                                    \
            if (!(check))                                                                                    \
                return;                                                                                      \
            break;                                                                                           \
        }                                                                                                    \
    } while (false)

template <typename Value>
Value valueOf(Value value)
{
    return value;
}

// It refers to an object that may be gone.
inline QJsonValue valueOf(const QJsonValueRef &value)
{
    return value;
}
