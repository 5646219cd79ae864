#pragma once

#include <QtGlobal>

// Whose page a shared window shows.
class LMSShareWidgetSharePersonClientInfo
{
public:
    // True when it is another member or another client of his.
    bool updateSharePerson(quint64 uid, uchar clientId)
    {
        const bool changed = uid != m_uid || clientId != m_clientId;
        m_uid = uid;
        m_clientId = clientId;
        return changed;
    }

protected:
    ~LMSShareWidgetSharePersonClientInfo() = default;

    quint64 m_uid = 0;
    uchar m_clientId = 0;
};
