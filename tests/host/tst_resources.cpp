/*
 * Searches the program's sources and style sheets for the text ids and picture paths they name,
 * and checks that each can be found at run time. collect() gathers the names by a pattern with one
 * capture group, and the tests list all the missing ones in one message instead of stopping at the
 * first. The last test goes the other way and decodes the pictures that the resources hold.
 */
#include <hostresources.h>

#include <QDirIterator>
#include <QImageReader>
#include <QRegularExpression>
#include <QTest>

namespace {

const QStringList Programs = {QStringLiteral("host"), QStringLiteral("platform"), QStringLiteral("plugins")};
const QStringList Sources = {QStringLiteral("*.cpp"), QStringLiteral("*.h"), QStringLiteral("*.ui")};

QByteArray contentOf(const QString &path)
{
    QFile file(path);
    // A file that can't be opened counts as empty, which is one reason why the tests also demand
    // that something was found.
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

// Every match in the files, with the name of the file where it was first found.
QMap<QString, QString> collect(
    const QStringList &folders, const QStringList &names, const QRegularExpression &pattern)
{
    QMap<QString, QString> found;
    for (const QString &folder : folders) {
        QDirIterator files(folder, names, QDir::Files, QDirIterator::Subdirectories);
        while (files.hasNext()) {
            const QString path = files.next();
            const QString content = QString::fromUtf8(contentOf(path));
            for (auto matches = pattern.globalMatch(content); matches.hasNext();)
                found.insert(matches.next().captured(1), path);
        }
    }
    return found;
}

QStringList sourceFolders()
{
    QStringList folders;
    for (const QString &program : Programs)
        folders.append(QStringLiteral(SOURCE_FOLDER "/") + program);
    return folders;
}

} // namespace

// A text or a picture that a source names, and that is not there, is a fault that the user sees.
class TestResources : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { installHostTexts(); }
    void everyTextIsThere();
    void everyPictureIsThere();
    void everyPictureCanBeRead();
};

void TestResources::everyTextIsThere()
{
    // The last character must be a letter or a digit, so a beginning to which code appends the
    // rest, such as "ID_PAGE_", is left out.
    const QRegularExpression id(QStringLiteral("\"(ID_\\w*[a-zA-Z0-9])\""));
    const QMap<QString, QString> ids = collect(sourceFolders(), Sources, id);
    QVERIFY(!ids.isEmpty());
    QStringList missing;
    for (auto it = ids.cbegin(); it != ids.cend(); ++it) {
        // qtTrId() gives back the id itself when no installed translation has it, so
        // initTestCase() must have installed the texts before.
        if (qtTrId(it.key().toLatin1().constData()) == it.key())
            missing.append(it.key() + QStringLiteral(" in ") + it.value());
    }
    QVERIFY2(missing.isEmpty(), qPrintable(missing.join(QLatin1Char('\n'))));
}

void TestResources::everyPictureIsThere()
{
    // Takes a path with a suffix, between quotes or brackets. One with a % is left out, because a
    // placeholder is no name that could be looked up.
    const QRegularExpression path(QStringLiteral("[\"(](:/[^\"()%]+\\.\\w+)[\")]"));
    QMap<QString, QString> paths = collect(sourceFolders(), Sources, path);
    // Style sheets are read from the resources themselves, and may write url() with or without
    // quotes.
    const QRegularExpression url(QStringLiteral("url\\([\"']?(:/[^\"')]+)"));
    paths.insert(collect({QStringLiteral(":/")}, {QStringLiteral("*.qss")}, url));
    QVERIFY(!paths.isEmpty());
    QStringList missing;
    for (auto it = paths.cbegin(); it != paths.cend(); ++it) {
        if (!QFile::exists(it.key()))
            missing.append(it.key() + QStringLiteral(" in ") + it.value());
    }
    QVERIFY2(missing.isEmpty(), qPrintable(missing.join(QLatin1Char('\n'))));
}

void TestResources::everyPictureCanBeRead()
{
    int count = 0;
    QDirIterator files(QStringLiteral(":/"), {QStringLiteral("*.svg"), QStringLiteral("*.png")}, QDir::Files,
        QDirIterator::Subdirectories);
    while (files.hasNext()) {
        const QString path = files.next();
        // Qt's own resources are neither decoded nor counted, so the check of the count needs
        // pictures of the program.
        if (path.startsWith(QLatin1String(":/qt-project.org/")))
            continue;
        ++count;
        const QImage image = QImageReader(path).read();
        QVERIFY2(!image.isNull(), qPrintable(path));
    }
    QVERIFY(count > 0);
}

QTEST_MAIN(TestResources)
#include "tst_resources.moc"
