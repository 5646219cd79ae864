#pragma once

#include <QtGlobal>

// What the class had kept for a newcomer may be old. While the Model reports a window status, and nothing
// opens a box, this tells how long ago it was sent. For the GUI thread.
class StatusAge final
{
public:
    static qint64 current(); // ms; 0 outside of a report

private:
    friend class Model;
    explicit StatusAge(qint64 age);
    ~StatusAge();
    Q_DISABLE_COPY(StatusAge)

    const qint64 m_before;
};
