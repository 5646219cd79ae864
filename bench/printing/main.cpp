// How long 20 pages take into a PDF file, against rendering them and painting them on a QPrinter, and
// whether the window hangs meanwhile. Run it in a release build: scripts/with-display
// build/release/bin/bench_printing

#include <KvoCommon/printjob.h>
#include <support/twomembers.h>

#include <QApplication>
#include <QPainter>
#include <QPdfDocument>
#include <QPdfWriter>
#include <QPrinter>
#include <QTemporaryDir>
#include <QTimer>

#include <cstdio>

namespace {

constexpr int Pages = 20;
constexpr int Resolution = 300; // dots per inch
constexpr int Rounds = 3;

// Text and a drawing on each page.
void makeDocument(const QString &path)
{
    QPdfWriter writer(path);
    QPainter painter(&writer);
    for (int page = 0; page < Pages; ++page) {
        if (page > 0)
            writer.newPage();
        for (int line = 1; line < 40; ++line)
            painter.drawText(0, line * writer.height() / 45,
                QStringLiteral("Page %1, line %2: the river carries sand to the sea.").arg(page).arg(line));
        painter.setBrush(QColor::fromHsv(page * 3, 120, 220));
        painter.drawEllipse(writer.width() / 2, writer.height() / 3, writer.width() / 3, writer.width() / 3);
    }
}

void printBare(const QString &document, const QString &path)
{
    QPdfDocument pages;
    pages.load(document);
    QPrinter printer;
    printer.setOutputFormat(QPrinter::PdfFormat);
    printer.setOutputFileName(path);
    printer.setResolution(Resolution);
    printer.setFullPage(true);
    QPainter painter(&printer);
    for (int page = 0; page < pages.pageCount(); ++page) {
        if (page > 0)
            printer.newPage();
        const QSize size(printer.width(), printer.height());
        QImage paper(size, QImage::Format_RGB32);
        paper.fill(Qt::white);
        QPainter(&paper).drawImage(0, 0, pages.render(page, size));
        painter.drawImage(0, 0, paper);
    }
}

} // namespace

int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    const QTemporaryDir folder;
    const QString document = folder.filePath(QStringLiteral("document.pdf"));
    makeDocument(document);

    std::vector<double> ours;
    std::vector<double> bare;
    double longestWait = 0;
    for (int round = 0; round < Rounds; ++round) {
        bare.push_back(
            milliseconds([&] { printBare(document, folder.filePath(QStringLiteral("bare.pdf"))); }));

        QElapsedTimer sinceTick;
        sinceTick.start();
        QTimer ticks;
        QObject::connect(&ticks, &QTimer::timeout, [&] {
            longestWait = std::max(longestWait, double(sinceTick.nsecsElapsed()) / 1e6);
            sinceTick.start();
        });
        ticks.start(0);
        ours.push_back(milliseconds([&] {
            const PrintJob job(document, QString(), folder.filePath(QStringLiteral("ours.pdf")), nullptr);
            QEventLoop loop;
            QObject::connect(&job, &PrintJob::finished, &loop, &QEventLoop::quit);
            loop.exec();
        }));
    }

    const bool isQuick = compare("20 pages into a PDF file", median(ours), median(bare));
    return atMost("the window waits meanwhile", longestWait, Frame) && isQuick ? 0 : 1;
}
