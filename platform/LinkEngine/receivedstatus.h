#pragma once

#include <QtGlobal>

// While the Model reports a window status, and nothing opens a box, this tells more of it. For the GUI
// thread.
class ReceivedStatus final
{
public:
    // ms since it was sent: what the class had kept for a newcomer may be old. 0 outside of a report.
    static qint64 age();
    static bool isFromOtherClient(); // of this user: he takes part with two computers

private:
    friend class Model;
    ReceivedStatus(qint64 age, bool isFromOtherClient);
    ~ReceivedStatus();
    Q_DISABLE_COPY(ReceivedStatus)

    struct Facts
    {
        qint64 age = 0;
        bool isFromOtherClient = false;
    };
    static Facts s_current;
    const Facts m_before;
};
