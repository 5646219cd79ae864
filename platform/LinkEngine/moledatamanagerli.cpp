/*
 * Lists the board channels that have strokes by searching a sorted set for a prefix.
 */
#include "moledatamanagerli.h"

MoleDataManagerLi *MoleDataManagerLi::instance()
{
    static MoleDataManagerLi manager;
    return &manager;
}

QStringList MoleDataManagerLi::getMatchFootPath(const QString &prefix, int, quint64, quint64, bool) const
{
    const bool endsInNumber = !prefix.isEmpty() && prefix.back().isDigit();
    QStringList matching;
    // Names with the same prefix stand together in the sorted set, so the loop can end at the
    // first other one.
    for (auto channel = m_channels.lower_bound(prefix);
         channel != m_channels.end() && channel->startsWith(prefix); ++channel) {
        const bool cutsNumber
            = endsInNumber && channel->size() > prefix.size() && channel->at(prefix.size()).isDigit();
        if (!cutsNumber)
            matching.append(*channel);
    }
    return matching;
}
