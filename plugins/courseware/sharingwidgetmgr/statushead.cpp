#include "statushead.h"

#include "common/statusbytes.h"

namespace {

constexpr int NumbersBeforeTexts = 8; // type, z-index, area, content size

} // namespace

int openerOffset(const QByteArray &status)
{
    StatusReader reader(status);
    for (int i = 0; i < NumbersBeforeTexts; ++i)
        reader.int32();
    reader.text(); // file id
    reader.text(); // file name
    const int offset = status.size() - reader.rest().size();
    reader.uint64();
    return reader.ok() ? offset : -1;
}
