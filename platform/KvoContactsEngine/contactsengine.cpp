/*
 * Keeps two tables in memory: what is known of each cluster, and which cluster a classroom of a
 * course belongs to.
 */
#include "contactsengine.h"

namespace KvoEngine {

ContactsEngine *ContactsEngine::instance()
{
    static ContactsEngine engine;
    return &engine;
}

std::optional<ClusterInfo> ContactsEngine::clusterInfo(const ClusterID &cluster) const
{
    // No value means an unknown cluster, unlike a known one whose ownerUID is 0.
    const auto found = m_clusters.constFind(cluster);
    return found == m_clusters.cend() ? std::nullopt : std::optional<ClusterInfo>(*found);
}

void ContactsEngine::setClusterOfClassroom(quint64 courseId, quint64 classroomId, const ClusterID &cluster)
{
    m_classrooms.insert({courseId, classroomId}, cluster);
}

ClusterID ContactsEngine::clusterOfClassroom(quint64 courseId, quint64 classroomId) const
{
    return m_classrooms.value({courseId, classroomId});
}

} // namespace KvoEngine
