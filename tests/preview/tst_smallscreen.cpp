/*
 * Opens sample files as previews on a display scaled down to 640 x 400 and checks that their
 * windows fit and that a board is not cut off. main() sets the scale before the application
 * exists; the tests then open files through one shared client and wait until the layout has
 * settled.
 */
#include "previewclient.h"

#include <coursewarepreviewwidget/coursewarepreviewwidget.h>
#include <EdbEditorPreview/edbeditorpreview.h>
#include <KvoPainter/kvoxpainter.h>
#include <support/widgetaudit.h>

#include <shell/client.h>

#include <QApplication>
#include <QScreen>
#include <QTest>

// Previews on a screen of 640 x 400 pixels.
class TestSmallScreen : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { QVERIFY(m_client.start()); }
    void titleBarCanBeReached_data();
    void titleBarCanBeReached();
    void boardShowsWhole();

private:
    PreviewClient m_client;
};

void TestSmallScreen::titleBarCanBeReached_data()
{
    QTest::addColumn<QString>("file");
    for (const char *file : {"Notes.txt", "Worksheet.docx", "School fair.xlsx", "Field trip.edoc",
             "Volcanoes.eppt", "Volcanoes 2010.pptx", "Counting.mp4"})
        QTest::newRow(file) << QString(file);
}

void TestSmallScreen::titleBarCanBeReached()
{
    QFETCH(QString, file);

    const std::unique_ptr<CoursewarePreviewWidget> window(m_client.open(file));
    const QRect screen = window->screen()->availableGeometry();
    // On a larger screen the checks below would pass without proving anything. With a scale factor
    // of 3, a display of 1920 x 1200 comes to just 640 x 400.
    QVERIFY(screen.width() <= 640 && screen.height() <= 400);
    QTRY_VERIFY(screen.contains(window->geometry()));
    QTRY_COMPARE(WidgetAudit::faults(window.get()), QStringList()); // once it is laid out
}

void TestSmallScreen::boardShowsWhole()
{
    m_client.request("Rain.edb");
    const auto opened = [] { return qobject_cast<EdbEditorPreview *>(QApplication::activeWindow()); };
    QTRY_VERIFY(opened());
    const std::unique_ptr<EdbEditorPreview> window(opened());
    const auto *board = window->findChild<KvoXPainter *>();
    // The width is awaited first, as a board that is not laid out yet could be tiny and still
    // wholly visible. visibleRegion() leaves out what the parents cut off.
    QTRY_VERIFY(board->width() > 500);
    QTRY_COMPARE(board->visibleRegion().boundingRect(), board->rect());
    PreviewClient::takePicture("small board");
}

int main(int argc, char **argv)
{
    qputenv("QT_SCALE_FACTOR", "3"); // of the display that tests have
    Client::prepareApplication();
    QApplication application(argc, argv);
    TestSmallScreen test;
    return QTest::qExec(&test, argc, argv);
}
#include "tst_smallscreen.moc"
