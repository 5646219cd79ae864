#include "pdfstatustail.h"

#include "common/statusbytes.h"

bool PdfStatusTail::showsAs(const PdfStatusTail &other) const
{
    return address == other.address && syncScroll == other.syncScroll && readMode == other.readMode
        && isSamePlace(place, other.place);
}

bool PdfStatusTail::isSamePlace(const QPair<int, int> &one, const QPair<int, int> &other)
{
    constexpr int Tolerance = 3; // page units
    return one.first == other.first && qAbs(qint64(one.second) - other.second) <= Tolerance;
}

void PdfStatusTail::write(StatusWriter &status, bool withReadMode) const
{
    status.text(address).int32(place.first).int32(place.second).apart().boolean(syncScroll);
    if (withReadMode)
        status.apart().uint8(readMode);
}

bool PdfStatusTail::read(StatusReader &reader, bool withReadMode)
{
    const QString newAddress = reader.text();
    const int page = reader.int32();
    const int offset = reader.int32();
    if (!reader.ok())
        return false;
    address = newAddress;
    place = {page, offset};

    const quint8 sync = reader.uint8();
    if (reader.ok())
        syncScroll = sync != 0;
    const quint8 mode = reader.uint8();
    if (reader.ok() && withReadMode)
        readMode = mode;
    return true;
}
