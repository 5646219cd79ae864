#pragma once

#include <QTest>

// A row for each seed, in the column "seed". QUARNEL_SEEDS names others than the usual ones, "from-to" too.
inline void addSeeds(const char *usual)
{
    QTest::addColumn<int>("seed");
    const QStringList seeds = qEnvironmentVariable("QUARNEL_SEEDS", usual).split('-');
    for (int seed = seeds.first().toInt(); seed <= seeds.last().toInt(); ++seed)
        QTest::newRow(qPrintable(QString::number(seed))) << seed;
}
