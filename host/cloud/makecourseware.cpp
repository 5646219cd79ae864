// makecourseware FOLDER: draws a lesson to try the client with: documents, a board, pictures and a text.

#include "pdfbookmarks.h"
#include "sampleboard.h"

#include <QDebug>
#include <QDir>
#include <QGuiApplication>
#include <QPainter>
#include <QPdfWriter>

namespace {

struct Page
{
    QString title;
    QString text;
    QPageLayout::Orientation orientation;
};

// One page lies across among upright ones, so the size changes twice within the document. The text
// file is made of these pages too.
const QVector<Page> Lesson{
    {"The water cycle", "Water never stays where it is. This lesson follows one drop on its way round.",
        QPageLayout::Portrait},
    {"Evaporation", "The sun warms seas, lakes and leaves. Water turns into vapour and rises.",
        QPageLayout::Portrait},
    {"Condensation", "High up the air is cold. The vapour gathers on specks of dust and becomes a cloud.",
        QPageLayout::Portrait},
    {"The whole way", "Sea, cloud, mountain, river, sea.", QPageLayout::Landscape},
    {"Precipitation", "Drops join until they are too heavy to float. They fall as rain, snow or hail.",
        QPageLayout::Portrait},
    {"Questions", "Where did the water in your glass come from? How long may a drop stay in the ground?",
        QPageLayout::Portrait},
};

// Sun, clouds, a mountain and the sea.
void drawScene(QPainter &painter, const QRectF &area)
{
    // Places are fractions of the area, so one scene fits pages and pictures of any shape: in a
    // picture of 1280 by 720, at(0.5, 0.75) is the point (640, 540).
    const auto at
        = [&area](qreal x, qreal y) { return area.topLeft() + QPointF(x * area.width(), y * area.height()); };
    // The caller's pen has to come back: without one, the text of the next page would not be
    // drawn.
    painter.save();
    painter.setPen(Qt::NoPen);
    painter.fillRect(area, QColor("#d9eefb"));
    painter.setBrush(QColor("#ffc640"));
    // Both radii come from the height, which keeps the sun round in a wide area as in a tall one.
    painter.drawEllipse(at(0.15, 0.25), area.height() * 0.12, area.height() * 0.12);
    painter.setBrush(QColor("#7f8c6d"));
    painter.drawPolygon(QVector<QPointF>{at(0.5, 0.75), at(0.78, 0.3), at(1, 0.6), at(1, 0.75)});
    painter.setBrush(Qt::white);
    // The centres are 0.08 of the width apart and each radius is 0.06, so the three overlap and
    // look like one cloud.
    for (const qreal x : {0.42, 0.5, 0.58})
        painter.drawEllipse(at(x, 0.22), area.width() * 0.06, area.height() * 0.08);
    painter.fillRect(QRectF(at(0, 0.75), at(1, 1)), QColor("#3b82b8"));
    painter.restore();
}

void drawPage(QPainter &painter, const QRectF &area, const Page &page)
{
    const qreal line = area.height() / 30;
    QFont font(QStringLiteral("DejaVu Sans"), 24);
    painter.setFont(font);
    painter.drawText(area.adjusted(0, line, 0, 0), Qt::AlignTop | Qt::AlignHCenter, page.title);
    font.setPointSize(14);
    painter.setFont(font);
    painter.drawText(area.adjusted(0, 4 * line, 0, 0), Qt::AlignTop | Qt::TextWordWrap, page.text);
    drawScene(painter, area.adjusted(0, 9 * line, 0, -6 * line));
}

const QVector<Page> Rivers{
    {"Rivers", "A river begins at its source and ends at its mouth.", QPageLayout::Landscape},
    {"Upper course", "Here it is narrow and fast, and cuts deep into the rock.", QPageLayout::Landscape},
    {"Lower course", "Here it is wide and slow, and leaves its sand and mud.", QPageLayout::Landscape},
};
const QVector<Page> Worksheet{
    {"Worksheet", "1. Draw the way of the water from the sea to your home.", QPageLayout::Portrait},
    {"More to do", "2. Measure the rain of one week and compare it with your neighbour's.",
        QPageLayout::Portrait},
};
const QVector<Page> Reader{
    {"A drop tells", "I was part of a cloud, then of a storm, and then of a lake.", QPageLayout::Portrait},
    {"The lake", "It was quiet there, until the sun came out again.", QPageLayout::Portrait},
};

// Needs at least one page: the first gives the document its title and its first orientation.
bool writeDocument(const QString &path, const QVector<Page> &pages)
{
    QPdfWriter writer(path);
    writer.setTitle(pages.first().title);
    writer.setPageSize(QPageSize(QPageSize::A4));
    writer.setPageMargins({20, 20, 20, 20}, QPageLayout::Millimeter);
    writer.setPageOrientation(pages.first().orientation); // the painter begins the first page

    QPainter painter(&writer);
    QStringList titles;
    for (const Page &page : pages) {
        // Before newPage(), since a new orientation counts from the next page on. For the first
        // page it is the one already set.
        writer.setPageOrientation(page.orientation);
        if (!titles.isEmpty())
            writer.newPage();
        // Asked anew for each page, as width and height change places with the orientation. They
        // are those within the margins.
        drawPage(painter, QRectF(0, 0, writer.width(), writer.height()), page);
        titles += page.title;
    }
    // The painter has to finish the file before bookmarks can be added to it. There is one title
    // for each page, in the order of the pages.
    return painter.end() && addBookmarks(path, titles);
}

// A document of another program, as the service has converted it, with the service's record of it.
bool writeConverted(
    const QDir &folder, const QString &name, const QByteArray &type, const QVector<Page> &pages)
{
    // The record lies beside a folder that bears the document's name: Worksheet.docx.record next
    // to Worksheet.docx/pages.pdf.
    QFile record(folder.filePath(name + QStringLiteral(".record")));
    // The name goes into the JSON as it is, so it must hold no quotes or backslashes. The path in
    // it starts from the folder in which the record lies.
    const QByteArray outputs = R"("output": {"PDF": {"path": ")" + name.toUtf8() + R"(/pages.pdf"}})";
    return folder.mkpath(name) && writeDocument(folder.filePath(name + QStringLiteral("/pages.pdf")), pages)
        && record.open(QIODevice::WriteOnly)
        && record.write(R"({"kvoFileType": ")" + type + R"(", )" + outputs + "}\n") > 0;
}

// The light is laid over the finished scene, and the default one changes nothing. The suffix of
// the path decides the format of the file.
bool writePicture(const QString &path, const QSize &size, const QColor &light = Qt::transparent)
{
    // The new image has no defined content, but the scene begins by filling the whole of it.
    QImage picture(size, QImage::Format_RGB32);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    drawScene(painter, picture.rect());
    painter.fillRect(picture.rect(), light);
    painter.end();
    return picture.save(path);
}

bool writeText(const QString &path)
{
    QByteArray text;
    for (const Page &page : Lesson)
        text += page.title.toUtf8() + "\n    " + page.text.toUtf8() + "\n\n";

    // Opened without text mode, so the line ends stay as they are and the count of bytes written
    // can be compared with the text's size.
    QFile file(path);
    return file.open(QIODevice::WriteOnly) && file.write(text) == text.size();
}

} // namespace

int main(int argc, char *argv[])
{
    const QGuiApplication app(argc, argv);
    // Without an argument this is the current folder, since value() then gives an empty string.
    const QDir folder(app.arguments().value(1));
    // The first failure ends the chain: what was written before it stays, and nothing after it is
    // tried.
    const bool ok = folder.mkpath(QStringLiteral("."))
        && writeDocument(folder.filePath(QStringLiteral("The water cycle.pdf")), Lesson)
        && writeDocument(folder.filePath(QStringLiteral("Rivers.pdf")), Rivers)
        && writeConverted(folder, QStringLiteral("Worksheet.docx"), "kvo-doc", Worksheet)
        && writeConverted(folder, QStringLiteral("Reader.epub"), "kvo-epub", Reader)
        && writeBoard(folder.filePath(QStringLiteral("Rain.edb")))
        && writePicture(folder.filePath(QStringLiteral("Landscape.png")), {1280, 720})
        && writePicture(folder.filePath(QStringLiteral("Landscape at night.jpg")), {900, 1200}, "#b0101840")
        && writePicture(
            folder.filePath(QStringLiteral("Landscape in the evening.bmp")), {640, 400}, "#60ff6020")
        && writeText(folder.filePath(QStringLiteral("Notes.txt")));
    if (!ok)
        qCritical() << "The courseware could not be written to" << folder.path();
    return ok ? 0 : 1;
}
