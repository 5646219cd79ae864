/*
 * Writes a small PDF by hand from a test document's page sizes, bookmarks and switches. The
 * objects are first gathered as text in a list, where an object's number is its place plus one.
 * References are worked out beforehand from the counts of pages and bookmarks, so the order in
 * which objects are appended must match those sums. A last pass joins them and notes their offsets
 * for the table at the end.
 */
#include "documents.h"

// Steps the hue by 67 degrees and wraps at 360: page 1 has 67, page 6 has 402 - 360 = 42. As 67
// and 360 share no factor, a hue returns only after 360 pages.
QColor TestDocument::colourOf(int page)
{
    return QColor::fromHsv(page * 67 % 360, 200, 220);
}

QByteArray TestDocument::toPdf() const
{
    // Objects 1 to 4: catalogue, page tree, outline, encryption. Two for each page and one for each bookmark
    // follow.
    const auto pageObject = [](int page) { return 5 + 2 * page; };
    // The first number after the pages. Three pages take 5 to 10, so bookmarks begin at 11, and
    // with two of them the drawings begin at 13.
    const int firstBookmark = pageObject(pages.size());
    const int firstDrawing = firstBookmark + bookmarks.size();

    QVector<QByteArray> objects;
    // The form's two fields, needed twice: in the catalogue's form and among the first page's
    // annotations.
    const QByteArray fields
        = '[' + QByteArray::number(firstDrawing) + " 0 R " + QByteArray::number(firstDrawing + 1) + " 0 R]";
    QByteArray catalogue = "<</Type/Catalog/Pages 2 0 R";
    if (!bookmarks.isEmpty())
        catalogue += "/Outlines 3 0 R";
    // The font's name /F is the one the text field's /DA asks for below.
    if (filledForm)
        catalogue += "/AcroForm<</Fields" + fields
            + "/DR<</Font<</F<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>>>>>";
    objects << catalogue + ">>";
    QByteArray kids;
    for (int page = 0; page < pages.size(); ++page)
        kids += QByteArray::number(pageObject(page)) + " 0 R ";
    // The page tree becomes its own child, twice, ahead of the real pages. A reader that follows
    // it blindly doubles its work at each level; /Count still gives the true number.
    if (endlessPageTree)
        kids.prepend("2 0 R 2 0 R ");
    objects << "<</Type/Pages/Kids[" + kids + "]/Count " + QByteArray::number(pages.size()) + ">>";
    // Written even without bookmarks, to keep number 3 taken; the catalogue then doesn't point to
    // it.
    objects << "<</Type/Outlines/First " + QByteArray::number(firstBookmark) + " 0 R/Last "
            + QByteArray::number(firstBookmark + bookmarks.size() - 1) + " 0 R>>";
    const QByteArray key(32, 'k'); // of no password at all
    // Also in every file, to hold number 4. It takes effect only through /Encrypt in the trailer.
    objects << "<</Filter/Standard/V 1/R 2/O(" + key + ")/U(" + key + ")/P -4>>";

    for (int page = 0; page < pages.size(); ++page) {
        const QByteArray size
            = QByteArray::number(pages[page].width()) + ' ' + QByteArray::number(pages[page].height());
        const QColor colour = colourOf(page);
        // Fills the left nine tenths in the page's colour: 180 of a width of 200. The rest stays
        // unpainted.
        QByteArray drawing = QByteArray::number(colour.redF()) + ' ' + QByteArray::number(colour.greenF())
            + ' ' + QByteArray::number(colour.blueF()) + " rg 0 0 "
            + QByteArray::number(0.9 * pages[page].width()) + ' ' + QByteArray::number(pages[page].height())
            + " re f\n";
        if (page == 0 && slowFirstPage)
            drawing += QByteArray("0 0 m 900 900 10 800 200 0 c S\n").repeated(400);
        if (page == 0 && endlessFirstPage)
            drawing += "/A Do\n";
        // /A is named on every page, though without a drawing its number may belong to no object.
        // PDF takes such a reference as null, and pages that don't draw /A aren't affected.
        objects << "<</Type/Page/Parent 2 0 R/MediaBox[0 0 " + size + "]/Contents "
                + QByteArray::number(pageObject(page) + 1) + " 0 R/Resources<</XObject<</A "
                + QByteArray::number(firstDrawing) + " 0 R>>>>"
                + (page == 0 && filledForm ? "/Annots" + fields : QByteArray()) + ">>";
        // The length includes the line break that ends the drawing, so "endstream" follows
        // directly. The forms below add a break of their own and don't count it.
        objects << "<</Length " + QByteArray::number(drawing.size()) + ">>stream\n" + drawing + "endstream";
    }
    for (int i = 0; i < bookmarks.size(); ++i) {
        QByteArray bookmark = "<</Title(To page " + QByteArray::number(bookmarks[i] + 1) + ")/Parent 3 0 R";
        // A negative number makes a bookmark that leads nowhere. Others must be below the number
        // of pages, or the reference would hit some other object.
        if (bookmarks[i] >= 0)
            bookmark += "/Dest[" + QByteArray::number(pageObject(bookmarks[i])) + " 0 R/Fit]";
        if (i + 1 < bookmarks.size())
            bookmark += "/Next " + QByteArray::number(firstBookmark + i + 1) + " 0 R";
        objects << bookmark + ">>";
    }

    if (filledForm) {
        const QByteArray tick = "0 g 0 0 50 50 re f";
        // The order is fixed by the numbers used above: text field, tick box, then the box's
        // drawing as firstDrawing + 2. The text field brings a value but no appearance, so a
        // reader has to draw "Mia" itself.
        objects
            << "<</Type/Annot/Subtype/Widget/Rect[10 300 210 350]/FT/Tx/T(Name)/V(Mia)/DA(/F 40 Tf 0 g)>>"
            << "<</Type/Annot/Subtype/Widget/Rect[10 200 60 250]/FT/Btn/T(Right)/V/Yes/AS/Yes/AP<</N<</Yes "
                + QByteArray::number(firstDrawing + 2) + " 0 R>>>>>>"
            << "<</Type/XObject/Subtype/Form/BBox[0 0 50 50]/Length " + QByteArray::number(tick.size())
                + ">>stream\n" + tick + "\nendstream";
    }

    // The work doubles at each step, so the last drawing would be painted 2^39 times, some 550
    // thousand million.
    constexpr int Nested = 40; // each draws the next one twice
    for (int i = 1; endlessFirstPage && i <= Nested; ++i) {
        const QByteArray drawing = i < Nested ? "/A Do /A Do" : "0 0 9 9 re f";
        // Drawing i has the number firstDrawing + i - 1, so this names the one after it. For the
        // last, 40 % 40 = 0 leads back to the first, a circle in the resources that its content
        // doesn't draw.
        objects << "<</Type/XObject/Subtype/Form/BBox[0 0 900 900]/Resources<</XObject<</A "
                + QByteArray::number(firstDrawing + i % Nested) + " 0 R>>>>/Length "
                + QByteArray::number(drawing.size()) + ">>stream\n" + drawing + "\nendstream";
    }

    QByteArray file = "%PDF-1.4\n";
    QByteArray table = "xref\n0 " + QByteArray::number(objects.size() + 1) + "\n0000000000 65535 f \n";
    for (int i = 0; i < objects.size(); ++i) {
        // Taken before the object is appended, so it is the object's offset. An entry must be
        // exactly 20 bytes, 10 digits and 10 more with the blank before the line break, because
        // readers find entries by counting.
        table += QByteArray::number(file.size()).rightJustified(10, '0') + " 00000 n \n";
        file += QByteArray::number(i + 1) + " 0 obj" + objects[i] + "\nendobj\n";
    }
    // The table follows the objects directly, so their total length is where it starts.
    const QByteArray start = QByteArray::number(file.size());
    return file + table + "trailer<</Root 1 0 R/Size " + QByteArray::number(objects.size() + 1)
        + "/ID[(a)(a)]" + (encrypted ? "/Encrypt 4 0 R" : "") + ">>\nstartxref\n" + start + "\n%%EOF\n";
}
