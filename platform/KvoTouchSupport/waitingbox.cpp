/*
 * Holds its caller in a nested event loop, checking every 10 ms, until nobody draws or 5000 ms
 * have passed.
 */
#include "waitingbox.h"

#include <QEventLoop>
#include <QScopedValueRollback>
#include <QTimer>

namespace {

constexpr int LongestLine = 5000; // ms

} // namespace

void WaitingBox::waitWhile(const std::function<bool()> &isOneDrawing)
{
    // A second call during the wait returns at once.
    if (m_isWaiting || !isOneDrawing())
        return;
    const QScopedValueRollback<bool> waiting(m_isWaiting, true);
    QEventLoop loop;
    QTimer check;
    QObject::connect(&check, &QTimer::timeout, &loop, [&] {
        if (!isOneDrawing())
            loop.quit();
    });
    check.start(10);
    QTimer::singleShot(LongestLine, &loop, &QEventLoop::quit);
    loop.exec();
}
