#pragma once

#include <QHashFunctions>
#include <QMetaType>

namespace KvoEngine {

// A group of the client's contacts: a class with its members, a chat …
class ClusterID final
{
public:
    enum Type { Course = 0 };

    explicit ClusterID(quint64 id = 0, int type = Course)
        : m_id(id)
        , m_type(type)
    { }

    quint64 id() const { return m_id; } // 0: no group
    int type() const { return m_type; }

    friend bool operator==(const ClusterID &a, const ClusterID &b)
    {
        return a.m_id == b.m_id && a.m_type == b.m_type;
    }
    friend uint qHash(const ClusterID &cluster, uint seed = 0)
    {
        return ::qHash(qMakePair(cluster.m_id, cluster.m_type), seed);
    }

private:
    quint64 m_id;
    int m_type;
};

} // namespace KvoEngine

Q_DECLARE_METATYPE(KvoEngine::ClusterID)
