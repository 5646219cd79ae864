#pragma once

#include "clusterid.h"

#include <QHash>
#include <QPair>

#include <optional>

namespace KvoEngine {

struct ClusterInfo
{
    quint64 ownerUID = 0;
};

// The user's contacts, as far as the client has told of them.
class ContactsEngine final
{
public:
    static ContactsEngine *instance();

    void addCluster(const ClusterID &cluster, const ClusterInfo &info) { m_clusters.insert(cluster, info); }
    std::optional<ClusterInfo> clusterInfo(const ClusterID &cluster) const;

    // A class that is held for a group has its pages there, not under the course.
    void setClusterOfClassroom(quint64 courseId, quint64 classroomId, const ClusterID &cluster);
    ClusterID clusterOfClassroom(quint64 courseId, quint64 classroomId) const; // id 0: there is none

private:
    ContactsEngine() = default;

    QHash<ClusterID, ClusterInfo> m_clusters;
    QHash<QPair<quint64, quint64>, ClusterID> m_classrooms;
};

} // namespace KvoEngine
