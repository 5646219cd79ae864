#include <KvoBase/ownfiles.h>
#include <KvoBase/wholefile.h>
#include <KvoCoreEngine/coreengine.h>

#include <QDateTime>
#include <QTemporaryDir>
#include <QTest>

class OwnFilesTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void eachFindsHisOwn();
    void findsWhatEarlierProgramsKept();
    void keepsTheNewest();

private:
    static void signIn(quint64 user, const QString &disk = {})
    {
        KvoEngine::CoreEngine::instance()->signIn({user, {}, {}, disk});
    }
    static void keep(const QString &subject, const QString &rest, int yearsAgo = 0)
    {
        const QString path = OwnFiles("kept").path(subject, rest);
        QVERIFY(WholeFile::write(path, rest.toUtf8()));
        QFile file(path);
        QVERIFY(file.open(QIODevice::ReadWrite));
        QVERIFY(file.setFileTime(
            QDateTime::currentDateTime().addYears(-yearsAgo), QFileDevice::FileModificationTime));
    }

    std::unique_ptr<QTemporaryDir> m_computer;
};

void OwnFilesTest::init()
{
    m_computer = std::make_unique<QTemporaryDir>();
    qputenv("XDG_DATA_HOME", m_computer->path().toLocal8Bit());
    signIn(7);
}

void OwnFilesTest::eachFindsHisOwn()
{
    const QVector<QPair<quint64, QString>> owners{{7, {}}, {8, {}}, {7, "/7a"}, {7, "/7b"}, {8, "/7a"}};
    for (const auto &[user, disk] : owners) {
        signIn(user, disk);
        QCOMPARE(OwnFiles("kept").find("text"), QStringList());
        keep("text", QString::number(user) + disk.mid(1));
    }
    for (const auto &[user, disk] : owners) {
        signIn(user, disk);
        QCOMPARE(OwnFiles("kept").read("text"), QByteArray::number(user) + disk.mid(1).toUtf8());
    }
}

void OwnFilesTest::findsWhatEarlierProgramsKept()
{
    keep("text", "1.json", 1);
    const QFileInfo kept(OwnFiles("kept").path("text", "1.json"));
    QVERIFY(WholeFile::write(kept.dir().filePath("6d407537a57b384094faddb14519a3d4-2.json"), "earlier"));
    QCOMPARE(OwnFiles("kept").read("text"), QByteArray("earlier"));
    QCOMPARE(OwnFiles("kept").read("text", "2.json"), QByteArray("earlier"));
    OwnFiles("kept").drop("text", "2.json");
    QCOMPARE(OwnFiles("kept").find("text"), QStringList(kept.filePath()));
}

// Its age doesn't count: clocks may be wrong.
void OwnFilesTest::keepsTheNewest()
{
    keep("theirs", "1", 30);
    signIn(8);
    keep("oldest", "1", 20);
    keep("old", "1", 10);
    for (int i = 0; i < 399; ++i)
        keep("text", QString::number(i));
    OwnFiles("kept").tidyUp();
    QVERIFY(OwnFiles("kept").find("oldest").isEmpty());
    QVERIFY(!OwnFiles("kept").find("old").isEmpty());
    signIn(7);
    QVERIFY(!OwnFiles("kept").find("theirs").isEmpty());
}

QTEST_GUILESS_MAIN(OwnFilesTest)
#include "ownfiles.moc"
