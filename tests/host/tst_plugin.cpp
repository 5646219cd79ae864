/*
 * Checks the built plugin library from outside, going deeper with each test: first the raw
 * metadata bytes in the file, then the same metadata as QPluginLoader parses it, and at last the
 * running plugin. The last test asks the loader for the root object and calls load(), after which
 * the managers must be found in the shared Extension pool and offer the signals and slots that are
 * connected by name.
 */
#include <ExtensionHost/extension.h>
#include <ExtensionHost/iplugin.h>
#include <KvoUtils/icoursewaremgr.h>
#include <KvoUtils/ipptmgr.h>

#include <QCborStreamReader>
#include <QJsonArray>
#include <QJsonObject>
#include <QPluginLoader>
#include <QTest>

namespace {

QString readText(QCborStreamReader &reader)
{
    QString text;
    // A CBOR string may come in chunks, which are joined here. At the end of the string the reader
    // already stands on the next element, so callers must not call next() after this.
    for (auto part = reader.readString(); part.status == QCborStreamReader::Ok; part = reader.readString())
        text += part.data;
    return text;
}

} // namespace

// The built library as the client's plugin host sees it.
class TestPlugin : public QObject
{
    Q_OBJECT

private slots:
    void metadataStandsInTheLibrary();
    void loaderReadsIt();
    void loadPublishesTheManagers();
};

// The client reads these bytes before any code of the library runs.
void TestPlugin::metadataStandsInTheLibrary()
{
    QFile library(QStringLiteral(PLUGIN_FILE));
    QVERIFY(library.open(QIODevice::ReadOnly));
    const QByteArray bytes = library.readAll();
    const QByteArray marker = "QTMETADATA !";
    const int start = bytes.indexOf(marker);
    QVERIFY(start >= 0);
    // The length is given because the bytes hold zeros; without it the expected array would end at
    // the first one.
    QCOMPARE(bytes.mid(start + marker.size(), 4), QByteArray("\x00\x05\x0F\x00", 4));

    QCborStreamReader reader(bytes.mid(start + marker.size() + 4));
    QVERIFY(reader.isMap());
    // The outer map is open-ended, and its entries are checked in their stored order. An integer
    // needs next() after it, a text read by readText() doesn't.
    QVERIFY(!reader.isLengthKnown());
    QVERIFY(reader.enterContainer());
    QCOMPARE(reader.toInteger(), 2);
    QVERIFY(reader.next());
    QCOMPARE(readText(reader), QStringLiteral("com.kvo.zembra.plugin"));
    QCOMPARE(reader.toInteger(), 3);
    QVERIFY(reader.next());
    QCOMPARE(readText(reader), QStringLiteral("QuarnelPlugin"));
    QCOMPARE(reader.toInteger(), 4);
    QVERIFY(reader.next());

    QStringList keys;
    QVERIFY(reader.isMap());
    QVERIFY(reader.enterContainer());
    while (reader.hasNext()) {
        keys.append(readText(reader));
        // readText() has moved on to the value, and next() skips that whole, also when it is an
        // array or a map.
        QVERIFY(reader.next());
    }
    QVERIFY(reader.leaveContainer());
    QVERIFY(!reader.hasNext());
    QCOMPARE(keys.join(QLatin1Char(' ')),
        QStringLiteral("dependencies description extension name required vendor version"));
}

void TestPlugin::loaderReadsIt()
{
    const QJsonObject all = QPluginLoader(QStringLiteral(PLUGIN_FILE)).metaData();
    QCOMPARE(all.value(QStringLiteral("IID")).toString(), QStringLiteral("com.kvo.zembra.plugin"));

    QJsonObject about = all.value(QStringLiteral("MetaData")).toObject();
    // take() removes the vendor, which only has to be there, so that the rest can be compared as
    // one object.
    QVERIFY(!about.take(QStringLiteral("vendor")).toString().isEmpty());
    QCOMPARE(about,
        (QJsonObject{
            {QStringLiteral("dependencies"), QJsonArray()},
            {QStringLiteral("description"), QStringLiteral("The online classroom plugin for Zembra.")},
            {QStringLiteral("extension"), QJsonObject()},
            {QStringLiteral("name"), QStringLiteral("QuarnelPlugin")},
            {QStringLiteral("required"), true},
            {QStringLiteral("version"), QStringLiteral("1.6.0")},
        }));
}

void TestPlugin::loadPublishesTheManagers()
{
    QPluginLoader loader(QStringLiteral(PLUGIN_FILE));
    auto *plugin = qobject_cast<IPlugin *>(loader.instance());
    QVERIFY2(plugin, qPrintable(loader.errorString()));
    QCOMPARE(loader.instance(), plugin);

    Extension *pool = Extension::instance();
    // The pool must be empty of it before load(), or finding it below would prove nothing.
    QVERIFY(!pool->getObject<IPptMgr>());
    QVERIFY(plugin->load());

    const auto *manager = pool->getObject<IPptMgr>();
    QVERIFY(manager);
    QVERIFY(pool->getObject<ICoursewareMgr>());
    QCOMPARE(manager->metaObject()->className(), "SharingWidgetMgr");

    // What the client connects by signature.
    for (const char *signal : {"showSharingWidget(QWidget*,uint)", "reorderSharingWidget(QVector<QWidget*>)",
             "maximizeSharingWidget()", "sigFullScreenChanged(bool)"})
        QVERIFY2(manager->metaObject()->indexOfSignal(signal) >= 0, signal);
    // The lookup compares normalized signatures, so these must be written without spare spaces,
    // const or references.
    for (const char *slot : {"onBeforeClassroomSizeChanged()", "onParentSizeChanged(QRect)"})
        QVERIFY2(manager->metaObject()->indexOfSlot(slot) >= 0, slot);
}

QTEST_MAIN(TestPlugin)
#include "tst_plugin.moc"
