#pragma once

#include <QObject>

// What a member should read about his way to the class, whichever it is. Comes from the event loop.
class ClassNotices final : public QObject
{
    Q_OBJECT

public:
    static ClassNotices *instance();

signals:
    void classHadEnded(); // while his line was gone: he is in another one now
    // What he did without a line came after he had lost his authority, and the class doesn't have it. For
    // each stroke and each change.
    void lateWorkRefused();
    void boardsAreFull(); // the others don't get what he has just drawn
    // The window that he has opened is the class's number-th. All members get them in the same order.
    void windowCounted(const QString &fileId, int number);

private:
    ClassNotices() = default;
};
