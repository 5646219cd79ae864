#pragma once

#include <QPair>
#include <QString>

class StatusReader;
class StatusWriter;

// What a document window adds to its status, so that all members look at the same place.
struct PdfStatusTail
{
    QString address; // as its opener passed it
    // A page, and its units from the top of the view down to its bottom edge.
    QPair<int, int> place = {-1, -1};
    bool syncScroll = true;
    quint8 readMode = 0; // 0 fit width, 1 fit page

    // The same view of the same document: nobody need be told.
    bool showsAs(const PdfStatusTail &other) const;
    static bool isSamePlace(const QPair<int, int> &one, const QPair<int, int> &other);

    // Members can switch the read mode off; it is then neither written nor read.
    void write(StatusWriter &status, bool withReadMode) const;
    // Missing fields at the end keep their values. False, and nothing has changed: there is not even a place.
    bool read(StatusReader &status, bool withReadMode);
};
