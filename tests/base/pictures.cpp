#include <KvoUtils/kvoutils.h>

#include <QBuffer>
#include <QTest>

namespace {

// An empty page in black and white: a few KB, however large it is.
QByteArray page(const QSize &size, const char *format)
{
    QImage image(size, QImage::Format_Mono);
    image.fill(0);
    QByteArray file;
    QBuffer buffer(&file);
    buffer.open(QIODevice::WriteOnly);
    image.save(&buffer, format);
    return file;
}

} // namespace

class PicturesTest : public QObject
{
    Q_OBJECT

private slots:
    void boundsWhatAFileCanTake_data();
    void boundsWhatAFileCanTake();
};

void PicturesTest::boundsWhatAFileCanTake_data()
{
    QTest::addColumn<QByteArray>("file");
    QTest::addColumn<QSize>("shown");

    QTest::newRow("picture") << page({640, 480}, "png") << QSize(640, 480);
    QTest::newRow("plan") << page({8192, 5000}, "png") << QSize(7415, 4525);
    QTest::newRow("monster") << page({9000, 9000}, "png") << QSize(0, 0);
    QTest::newRow("ribbon") << page({32768, 8}, "jpeg") << QSize(16384, 4);
    QTest::newRow("drawing that may name files") << QByteArray("<svg width='9' height='9'/>") << QSize(0, 0);
    QTest::newRow("no picture") << QByteArray("%PDF-1.4") << QSize(0, 0);
}

void PicturesTest::boundsWhatAFileCanTake()
{
    QFETCH(QByteArray, file);
    QTEST(KvoUtils::imageFromData(file).size(), "shown");
}

QTEST_GUILESS_MAIN(PicturesTest)
#include "pictures.moc"
