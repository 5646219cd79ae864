#include "moledatamanagerli.h"

MoleDataManagerLi *MoleDataManagerLi::instance()
{
    static MoleDataManagerLi manager;
    return &manager;
}

QStringList MoleDataManagerLi::getMatchFootPath(const QString &, int, quint64, quint64, bool) const
{
    return {};
}
