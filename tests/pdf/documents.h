#pragma once

#include <QByteArray>
#include <QColor>
#include <QSize>
#include <QVector>

// PDF files made for a test. Every page is one plain colour, with a white margin at the right.
struct TestDocument
{
    QVector<QSize> pages; // sizes in points
    QVector<int> bookmarks = {}; // the pages that they lead to; -1: nowhere
    bool encrypted = false; // with a password
    bool slowFirstPage = false; // takes some tenths of a second to render
    bool endlessFirstPage = false; // takes hours to render
    bool endlessPageTree = false; // contains itself
    // On the first page, a form with "Mia" written in a field, which has no picture of that, and a black
    // tick.
    bool filledForm = false;

    QByteArray toPdf() const;

    static QColor colourOf(int page);
};
