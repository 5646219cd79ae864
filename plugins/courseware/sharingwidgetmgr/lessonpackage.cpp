#include "lessonpackage.h"

#include "common/statusbytes.h"

namespace {

constexpr int NumbersBeforeTexts = 8; // type, z-index, area, content size

} // namespace

QByteArray LessonPackage::updateByteArrayByPrePKg(const QByteArray &status, quint64 openerUid)
{
    StatusReader reader(status);
    for (int i = 0; i < NumbersBeforeTexts; ++i)
        reader.int32();
    reader.text(); // file id
    reader.text(); // file name
    const int openerAt = status.size() - reader.rest().size();
    reader.uint64();
    if (!reader.ok())
        return {};
    return status.left(openerAt) + StatusWriter().uint64(openerUid).data() + reader.rest();
}
