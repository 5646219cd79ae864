/*
 * Tests how work on disk is kept apart: by the signed-in user and his disk, and between several
 * KeptWork objects with one subject. Both tests lean on state that the whole process shares, the
 * data folder named in the environment and the sign-in of the CoreEngine instance, so init() sets
 * both anew before each of them.
 */
#include <KvoBase/keptwork.h>
#include <KvoBase/ownfiles.h>
#include <KvoBase/wholefile.h>
#include <KvoCoreEngine/coreengine.h>

#include <QTemporaryDir>
#include <QTest>

class OwnFilesTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void eachFindsHisOwn();
    void whatWasSavedStays();

private:
    static void signIn(quint64 user, const QString &disk = {})
    {
        KvoEngine::CoreEngine::instance()->signIn({user, {}, {}, disk});
    }
    static void keep(const QString &subject, const QString &rest)
    {
        QVERIFY(WholeFile::write(OwnFiles("kept").path(subject, rest), rest.toUtf8()));
    }

    std::unique_ptr<QTemporaryDir> m_computer;
};

void OwnFilesTest::init()
{
    // Replacing the pointer also removes the folder of the test before, so nothing it wrote can be
    // found again.
    m_computer = std::make_unique<QTemporaryDir>();
    qputenv("XDG_DATA_HOME", m_computer->path().toLocal8Bit());
    signIn(7);
}

void OwnFilesTest::eachFindsHisOwn()
{
    const QVector<QPair<quint64, QString>> owners{{7, {}}, {8, {}}, {7, "/7a"}, {7, "/7b"}, {8, "/7a"}};
    for (const auto &[user, disk] : owners) {
        signIn(user, disk);
        // The contents written in turn are 7, 8, 77a, 77b and 87a. Looking before each writing
        // shows that no owner sees what an earlier one left.
        QCOMPARE(OwnFiles("kept").find("text"), QStringList());
        keep("text", QString::number(user) + disk.mid(1));
    }
    for (const auto &[user, disk] : owners) {
        signIn(user, disk);
        QCOMPARE(OwnFiles("kept").read("text"), QByteArray::number(user) + disk.mid(1).toUtf8());
    }
}

// Two windows have the same open.
void OwnFilesTest::whatWasSavedStays()
{
    {
        KeptWork work("picture"), other("picture");
        QVERIFY(work.save("saved") && work.keep("more") && work.keep("less"));
        // Kept work stays hidden from other objects while its keeper is alive; the end of this
        // block lets go of it.
        QCOMPARE(other.newest(), QByteArray());
        QVERIFY(other.keep("other's"));
        QCOMPARE(KeptWork("picture").newest(), QByteArray());
    }
    // Picks what the first object left, since "other's" lies there too and must survive the drop()
    // below.
    const auto isFirst = [](const QByteArray &left) { return left == "saved" || left == "less"; };
    KeptWork work("picture", isFirst);
    QCOMPARE(work.saved(), QByteArray("saved"));
    QCOMPARE(work.newest(), QByteArray("less"));
    // Gives up the unsaved "less" only: the state saved before it comes forth again.
    work.giveUp();
    QCOMPARE(work.newest(), QByteArray("saved"));
    QVERIFY(work.save("next"));
    QCOMPARE(work.newest(), QByteArray("next"));
    work.drop();
    QCOMPARE(KeptWork("picture", isFirst).newest(), QByteArray());
    QCOMPARE(KeptWork("picture").newest(), QByteArray("other's"));
}

QTEST_GUILESS_MAIN(OwnFilesTest)
#include "ownfiles.moc"
