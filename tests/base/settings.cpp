/*
 * Tests that settings outlast a restart, a broken file and a missing folder, and how values of the
 * cloud stand above local ones. A restart is played by a second KvoSettings with the same path.
 * Most tests share one file in a temporary folder and find there what earlier ones saved, while
 * the last one uses the shared instance. Writing goes on in a disk thread, which some steps have
 * to wait for.
 */
#include <KvoBase/diskthread.h>
#include <KvoBase/kvosettings.h>
#include <KvoUtils/timelimiteddata.h>

#include <QFileInfo>
#include <QRegularExpression>
#include <QScopeGuard>
#include <QTemporaryDir>
#include <QTest>
#include <QThreadPool>

class SettingsTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    // Writing may still be under way; it has to end before the temporary folder is removed.
    void cleanupTestCase() { diskThread(DiskWork::Settings)->waitForDone(); }
    void keepsWhatIsSaved();
    void startsWithABrokenFile_data();
    void startsWithABrokenFile();
    void worksWithoutAFile();
    void letsTheCloudOverride();
    void remembersTheFolderOfAFile();
    void forgetsNamesInTime();

private:
    QString file() const { return m_folder.filePath(QStringLiteral("settings.ini")); }

    QTemporaryDir m_folder;
};

void SettingsTest::initTestCase()
{
    qputenv("QUARNEL_SETTINGS", m_folder.filePath(QStringLiteral("client.ini")).toLocal8Bit());
}

void SettingsTest::keepsWhatIsSaved()
{
    KvoSettings settings(file(), {});
    settings.setSetting("MediaPlayer/PPT_VOLUME", 0.25, true);
    // The last argument decides whether a value is saved. This one counts for the running object
    // only, and the restarted one falls back to its default.
    settings.setSetting("PDFREADMODE", 1, false);
    QCOMPARE(settings.getSetting("PDFREADMODE", 0).toInt(), 1);

    // Made without waiting for the disk thread: what was saved must be there for a new object at
    // once.
    const KvoSettings restarted(file(), {});
    QCOMPARE(restarted.getSetting("MediaPlayer/PPT_VOLUME", 0.5).toDouble(), 0.25);
    QCOMPARE(restarted.getSetting("PDFREADMODE", 0).toInt(), 0);
}

void SettingsTest::startsWithABrokenFile_data()
{
    QTest::addColumn<QByteArray>("content");

    // Breaks off within a key. PDFSyncScroll, which the test asks for, then has its default.
    QTest::newRow("cut short") << QByteArray("[General]\nPDFREADMODE=7\nPDFSync");
    // The length is given because the content begins with a null byte, at which the constructor
    // would stop otherwise.
    QTest::newRow("garbage") << QByteArray("\x00\xff]=[\n=\n\x01\x02%%%", 14);
}

void SettingsTest::startsWithABrokenFile()
{
    QFETCH(QByteArray, content);
    const QString path = m_folder.filePath(QLatin1String(QTest::currentDataTag()));
    QFile broken(path);
    QVERIFY(broken.open(QIODevice::WriteOnly));
    broken.write(content);
    broken.close();

    // Has to stand before the object is made, and fails the test if the warning doesn't come.
    QTest::ignoreMessage(
        QtWarningMsg, QRegularExpression("settings file .*" + QRegularExpression::escape(path)));
    KvoSettings settings(path, {});
    QCOMPARE(settings.getSetting("PDFSyncScroll", true).toBool(), true);

    // The broken file doesn't stay in the way: saving makes one that can be read again.
    settings.setSetting("PDFSyncScroll", false, true);
    QCOMPARE(KvoSettings(path, {}).getSetting("PDFSyncScroll", true).toBool(), false);
}

void SettingsTest::worksWithoutAFile()
{
    // A file stands where the folder should be: nobody can write there, not even root.
    KvoSettings(file(), {}).setSetting("a", 1, true);
    KvoSettings settings(file() + "/settings.ini", {});
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("can't be written"));
    settings.setSetting("PDFREADMODE", 1, true);
    QCOMPARE(settings.getSetting("PDFREADMODE", 0).toInt(), 1);
    // The warning comes with the writing. Without this wait the test could end before it and count
    // it as missing.
    diskThread(DiskWork::Settings)->waitForDone();
}

void SettingsTest::letsTheCloudOverride()
{
    KvoSettings settings(file(), {});
    settings.setSetting("DisablePDFOnePageMode", true, true);
    QCOMPARE(settings.getLocalThenNet("DisablePDFOnePageMode", false).toBool(), true);
    // Asks for the cloud's value alone, so the local "true" doesn't show and the default is
    // returned.
    QCOMPARE(settings.getBackgroundConfig("DisablePDFOnePageMode", false).toBool(), false);

    settings.setBackgroundConfig({{"DisablePDFOnePageMode", false}, {"ExamMultipleImagesSync", false}});
    QCOMPARE(settings.getLocalThenNet("DisablePDFOnePageMode", true).toBool(), false);
    // The cloud's values are saved too: a new object knows them before any answer has come.
    QCOMPARE(KvoSettings(file(), {}).getBackgroundConfig("ExamMultipleImagesSync", true).toBool(), false);

    // An empty configuration takes back all earlier values of the cloud, and the local one, which
    // was never overwritten, counts again.
    settings.setBackgroundConfig({});
    QCOMPARE(settings.getLocalThenNet("DisablePDFOnePageMode", false).toBool(), true);
    QCOMPARE(settings.getBackgroundConfig("ExamMultipleImagesSync", true).toBool(), true);
}

// A dialog for folders takes none that is missing.
void SettingsTest::remembersTheFolderOfAFile()
{
    const QByteArray home = qgetenv("HOME");
    // Puts the variable back even if a check fails and leaves the function early.
    const auto restore = qScopeGuard([&home] { qputenv("HOME", home); });
    qputenv("HOME", m_folder.path().toLocal8Bit()); // a new account
    KvoSettings settings(file(), {});
    const QString usual = settings.getSaveAsFilesPath();
    QVERIFY(usual.startsWith(m_folder.path()) && QFileInfo(usual).isDir());

    settings.setSaveAsFilesPath(m_folder.filePath("copies/report.pdf"));
    QCOMPARE(settings.getSaveAsFilesPath(), m_folder.filePath("copies"));
    QVERIFY(QFileInfo(m_folder.filePath("copies")).isDir());

    QVERIFY(QFile(m_folder.filePath("stick")).open(QIODevice::WriteOnly));
    settings.setSaveAsFilesPath(m_folder.filePath("stick/report.pdf")); // can't be made again
    // The fallback is the usual folder, not "copies", which was chosen last and still exists.
    QCOMPARE(settings.getSaveAsFilesPath(), usual);
}

void SettingsTest::forgetsNamesInTime()
{
    TimeLimitedData *data = TimeLimitedData::instance();
    data->SetData("1_Maths / 3_2_0", "Lesson", 60, 7, 0, 0);
    // With a lifetime of 0 it has run out at once. It is then neither returned nor saved, as the
    // two checks below show.
    data->SetData("old", "Lesson", 0, 7, 0, 0);
    data->saveData();
    QCOMPARE(data->GetData("1_Maths / 3_2_0"), QStringLiteral("Lesson"));
    QCOMPARE(data->GetData("old"), QString());

    const QVariantMap saved = KvoSettings::instance()->getSetting("TimeLimitedData", {}).toMap();
    // The slash in the name is kept as it is, because the names are saved as one map under one
    // key.
    QCOMPARE(saved.keys(), QStringList("1_Maths / 3_2_0"));
}

QTEST_GUILESS_MAIN(SettingsTest)

#include "settings.moc"
