/*
 * Carries the view of a picture from one image viewer to another. takeView() measures it, write()
 * and read() pass it through a status, and applyPlace() sets it. Places are ratios, so they fit
 * viewers of other sizes. write() and read() have to keep the same order of fields.
 */
#include "imageviewtail.h"

#include "common/statusbytes.h"

#include <KvoCommon/imageviewer.h>

void ImageViewTail::takeView(const ImageViewer &viewer)
{
    rotation = viewer.getImageRotate();
    const QSizeF view = viewer.size();
    const QPointF center = viewer.getImageContainerCenterPoint();
    // Without a size there is nothing to divide by. The rotation has been taken by now, the place
    // stays as it was.
    if (view.isEmpty() || !viewer.hasPicture())
        return;
    const QSizeF size = viewer.placedSize();
    // A center at 300 in a viewer 400 pixels wide gives 0.75.
    centerX = center.x() / view.width();
    centerY = center.y() / view.height();
    width = size.width();
    height = size.height();
}

void ImageViewTail::applyPlace(ImageViewer &viewer) const
{
    viewer.setImageContainerGeometryWithRatio(centerX, centerY, width, height);
}

bool ImageViewTail::showsAs(const ImageViewTail &other) const
{
    // In a viewer 4000 pixels wide this is 0.4 pixels.
    constexpr double Near = 1e-4; // less than a pixel
    const auto isNear = [](double one, double two) { return qAbs(one - two) < Near; };
    // The picture keeps its own shape, so that only one side has to fit.
    return content == other.content && index == other.index && rotation == other.rotation
        && isNear(centerX, other.centerX) && isNear(centerY, other.centerY)
        && (isNear(width, other.width) || isNear(height, other.height)
            || isNear(qMax(width, height), qMax(other.width, other.height)));
}

void ImageViewTail::write(StatusWriter &status) const
{
    status.text(QString::fromUtf8(content.toJson(QJsonDocument::Compact)));
    if (content.isArray())
        status.int32(index);
    status.int32(rotation);
    if (!content.isArray()) // else each picture lies in its own way
        status.apart();
    status.float64(centerX).float64(centerY).float64(width).float64(height);
}

bool ImageViewTail::read(StatusReader &status, Content kind)
{
    // Filled apart from this object, which is replaced only when everything could be read.
    ImageViewTail read;
    read.content = QJsonDocument::fromJson(status.text().toUtf8());
    if (kind == List)
        read.index = status.int32();
    read.rotation = status.int32();
    for (double *ratio : {&read.centerX, &read.centerY, &read.width, &read.height})
        *ratio = status.float64(); // the viewer skips what makes no place
    if (!status.ok() || !(kind == List ? read.content.isArray() : read.content.isObject()))
        return false;
    *this = read;
    return true;
}

ImageViewTail ImageViewTail::fromBytes(const QByteArray &tail)
{
    ImageViewTail read;
    // Each try needs a new reader, as a failed one has already used up bytes. An object is refused
    // as a list and an array as one picture, so at most one kind fits.
    for (const Content kind : {OnePicture, List}) {
        StatusReader status(tail);
        if (read.read(status, kind))
            break;
    }
    return read;
}
