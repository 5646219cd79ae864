/*
 * Adds an outline to a PDF by appending to it, with the bytes already there left alone. The
 * numbers it needs are searched for in the file's text: the pages, the old table, the first free
 * object number and the catalogue. Then the new objects are added one by one, while their table
 * entries are gathered, and the table and trailer come last, since they need the final offsets.
 */
#include "pdfbookmarks.h"

#include <QFile>
#include <QRegularExpression>

namespace {

// What follows the last occurrence of a keyword, as a number.
int numberAfter(const QByteArray &pdf, const QByteArray &keyword)
{
    // "startxref", a line break and "1234" give 1234; "/Root 1 0 R" gives 1.
    const int start = pdf.lastIndexOf(keyword) + keyword.size();
    return pdf.mid(start, 20).simplified().split(' ').first().toInt();
}

QVector<int> pageObjects(const QByteArray &pdf)
{
    const int start = pdf.lastIndexOf("/Kids");
    const QString kids = QString::fromLatin1(pdf.mid(start, pdf.indexOf(']', start) - start));

    QVector<int> pages;
    auto reference = QRegularExpression(QStringLiteral(R"((\d+) 0 R)")).globalMatch(kids);
    while (reference.hasNext())
        pages += reference.next().captured(1).toInt();
    return pages;
}

QByteArray reference(int object)
{
    return QByteArray::number(object) + " 0 R";
}

} // namespace

// The format lets later versions of a file be appended: new objects, a new catalogue that replaces the old
// one, and a table of where they are.
bool addBookmarks(const QString &path, const QStringList &titles)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadWrite))
        return false;

    QByteArray pdf = file.readAll();
    const QVector<int> pages = pageObjects(pdf);
    // Titles belong to pages by index. Nothing has been written yet when the counts differ.
    if (pages.size() != titles.size())
        return false;

    const int oldTable = numberAfter(pdf, "startxref");
    // /Size is one more than the highest object number, so it is free. With /Size 12 and three
    // titles the outline is 12, its items are 13 to 15, and the new /Size is 16.
    const int outline = numberAfter(pdf, "/Size");
    const int catalogue = numberAfter(pdf, "/Root");
    const int firstItem = outline + 1;
    const int lastItem = outline + titles.size();
    const int oldSize = pdf.size();

    QByteArray table = "xref\n";
    const auto add = [&](int object, const QByteArray &content) {
        // The entry comes before the object is appended, as pdf.size() is then the object's
        // offset. An entry must have exactly 20 bytes, so the space before the line break has to
        // stay.
        table += QByteArray::number(object) + " 1\n" + QByteArray::number(pdf.size()).rightJustified(10, '0')
            + " 00000 n \n";
        pdf += QByteArray::number(object) + " 0 obj\n<< " + content + " >>\nendobj\n";
    };

    pdf += '\n';
    add(catalogue,
        "/Type /Catalog /Pages " + reference(numberAfter(pdf, "/Catalog\n/Pages")) + " /Outlines "
            + reference(outline));
    add(outline,
        "/Type /Outlines /First " + reference(firstItem) + " /Last " + reference(lastItem) + " /Count "
            + QByteArray::number(titles.size()));
    for (int i = 0; i < titles.size(); ++i) {
        QByteArray item = "/Title (" + titles.at(i).toLatin1() + ") /Parent " + reference(outline)
            + " /Dest [" + reference(pages.at(i)) + " /Fit]";
        if (i > 0)
            item += " /Prev " + reference(firstItem + i - 1);
        if (firstItem + i < lastItem)
            item += " /Next " + reference(firstItem + i + 1);
        add(firstItem + i, item);
    }
    const int newTable = pdf.size();
    // /Prev leads readers to the old table for all objects that aren't replaced here.
    pdf += table + "trailer\n<< /Size " + QByteArray::number(lastItem + 1) + " /Root " + reference(catalogue)
        + " /Prev " + QByteArray::number(oldTable) + " >>\nstartxref\n" + QByteArray::number(newTable)
        + "\n%%EOF\n";

    const QByteArray appended = pdf.mid(oldSize);
    return file.seek(oldSize) && file.write(appended) == appended.size();
}
