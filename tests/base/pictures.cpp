/*
 * Builds pictures in memory and checks what KvoUtils makes of them: which files it refuses, how
 * far it shrinks large ones, and that the orientation of a photo counts for its size as well as
 * for its pixels. A refused file shows as an image of size 0 x 0.
 */
#include <KvoUtils/kvoutils.h>

#include <QBuffer>
#include <QPainter>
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

// A photo, red on its left, of a camera that was held upright: it is to be turned by a quarter.
QByteArray uprightPhoto()
{
    QImage image(800, 400, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter(&image).fillRect(0, 0, 400, 400, Qt::red);
    QByteArray file;
    QBuffer buffer(&file);
    image.save(&buffer, "JPG");
    const QByteArray orientation = QByteArray::fromHex("457869660000" // "Exif"
                                                       "49492a0008000000" // little endian, first list
                                                       "0100" // one entry: orientation 6
                                                       "120103000100000006000000"
                                                       "00000000");
    // Position 2 lies just behind the two bytes that open a JPEG. The length 0x0022 is 34: its own
    // two bytes and the 32 of the array, so it has to change with the array.
    return file.insert(2, QByteArray::fromHex("ffe10022") + orientation);
}

} // namespace

class PicturesTest : public QObject
{
    Q_OBJECT

private slots:
    void boundsWhatAFileCanTake_data();
    void boundsWhatAFileCanTake();
    void scalesAsTheCameraWasHeld();
};

void PicturesTest::boundsWhatAFileCanTake_data()
{
    QTest::addColumn<QByteArray>("file");
    QTest::addColumn<QSize>("shown");

    QTest::newRow("picture") << page({640, 480}, "png") << QSize(640, 480);
    QTest::newRow("WebP") << page({640, 480}, "webp") << QSize(640, 480);
    // 8192 x 5000 is 40,960,000 pixels. Shrunk in proportion, 7415 x 4525 makes 33,552,875, just
    // below 2^25. The 81,000,000 of the next row are refused instead of shrunk.
    QTest::newRow("plan") << page({8192, 5000}, "png") << QSize(7415, 4525);
    QTest::newRow("monster") << page({9000, 9000}, "png") << QSize(0, 0);
    // Has few pixels, but a side that is too long: both sides are halved to bring 32768 down to
    // 16384.
    QTest::newRow("ribbon") << page({32768, 8}, "jpeg") << QSize(16384, 4);
    QTest::newRow("drawing that may name files") << QByteArray("<svg width='9' height='9'/>") << QSize(0, 0);
    QTest::newRow("no picture") << QByteArray("%PDF-1.4") << QSize(0, 0);
}

void PicturesTest::boundsWhatAFileCanTake()
{
    QFETCH(QByteArray, file);
    // Both ways must give the same size, so that room set aside by imageSize() fits the image that
    // comes later.
    QTEST(KvoUtils::imageFromData(file).size(), "shown");
    QTEST(KvoUtils::imageSize(file), "shown");
}

void PicturesTest::scalesAsTheCameraWasHeld()
{
    const QByteArray file = uprightPhoto();
    QCOMPARE(KvoUtils::imageSize(file), QSize(400, 800));
    const QImage small = KvoUtils::scaledImageFromData(file, {100, 200});
    QCOMPARE(small.size(), QSize(100, 200));
    // Red was on the left of the stored image and must now be at the top; a turn the wrong way
    // would put it at the bottom. The margins of 20 and 230 allow for the losses of JPEG.
    QVERIFY(small.pixelColor(50, 50).green() < 20 && small.pixelColor(50, 150).green() > 230);
    // A larger frame doesn't enlarge the photo.
    QCOMPARE(KvoUtils::scaledImageFromData(file, {1000, 2000}).size(), QSize(400, 800));
}

QTEST_GUILESS_MAIN(PicturesTest)
#include "pictures.moc"
