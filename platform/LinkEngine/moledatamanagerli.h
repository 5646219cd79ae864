#pragma once

#include <QStringList>

#include <set>

// What the class keeps for members who come later.
class MoleDataManagerLi final
{
public:
    static MoleDataManagerLi *instance();

    // The board channels with strokes whose names begin with the prefix. A number is never cut: the channels
    // of file 123-45 are not those of file 123-456. The other arguments change nothing: a member is in one
    // class.
    QStringList getMatchFootPath(
        const QString &prefix, int groupId, quint64 classroomId, quint64 localUserId, bool) const;

private:
    friend class Model;
    MoleDataManagerLi() = default;

    std::set<QString> m_channels;
};
