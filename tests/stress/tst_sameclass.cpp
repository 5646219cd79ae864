#include "seeds.h"

#include <support/relay.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>

#include <QJsonDocument>
#include <QTest>

#include <csignal>

// Three members do what comes to their minds, each without waiting for the others. Afterwards all must see
// the same.
class TestSameClass : public QObject
{
    Q_OBJECT

private slots:
    void endsTheSameForAll_data();
    void endsTheSameForAll();

private:
    CloudServer m_cloud;
};

static QStringList describe(const QJsonObject &common)
{
    QStringList lines;
    for (const QJsonValue &window : common["windows"].toArray())
        lines.append(window.toString());
    QJsonObject rest = common;
    rest.remove("windows");
    lines.append(QString::fromUtf8(QJsonDocument(rest).toJson(QJsonDocument::Compact)));
    return lines;
}

void TestSameClass::endsTheSameForAll_data()
{
    addSeeds("0-1");
}

void TestSameClass::endsTheSameForAll()
{
    QFETCH(int, seed);
    TestMember teacher(0, m_cloud), anna(1, m_cloud), ben(2, m_cloud);
    TestMember *const members[] = {&teacher, &anna, &ben};
    for (TestMember *student : {&anna, &ben}) {
        teacher.ask("authorize", {{"user", double(student->userId())}});
        QTRY_VERIFY(student->state("authority").toBool());
    }
    const pid_t relay = relayOf(TestMember::room());

    QStringList before;
    for (int round = 0; round < 20; ++round) {
        // Every other time nobody hears of the others before he is done.
        const bool together = round % 2;
        if (together)
            ::kill(relay, SIGSTOP);
        for (int i = 0; i < 3; ++i)
            members[i]->tell("act", {{"seed", (seed * 100 + round) * 3 + i}, {"times", together ? 2 : 10}});
        for (TestMember *member : members)
            member->ask("state");
        ::kill(relay, SIGCONT);

        QStringList views[3];
        const auto isSame = [&] {
            for (int i = 0; i < 3; ++i)
                views[i] = describe(members[i]->ask("common").toObject());
            return views[0] == views[1] && views[1] == views[2];
        };
        if (!QTest::qWaitFor(isSame, 3000)) {
            qWarning("seed %d, round %d, before:\n  %s", seed, round, qPrintable(before.join("\n  ")));
            for (const QStringList &view : views)
                qWarning("now:\n  %s", qPrintable(view.join("\n  ")));
            QFAIL("not the same class");
        }
        before = views[0];
    }
}

QTEST_GUILESS_MAIN(TestSameClass)
#include "tst_sameclass.moc"
