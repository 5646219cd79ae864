#include <support/member/membercommand.h>

#include <sharingwidget/sharingwidget.h>

#include <ExtensionHost/extension.h>
#include <KvoCommon/imageviewer.h>
#include <KvoPainter/boardtools.h>
#include <KvoUtils/iclouddiskmgr.h>

#include <QJsonArray>
#include <QJsonDocument>

namespace {

ImageViewer *viewer(const QJsonObject &arguments)
{
    return Member::partOfWindow<ImageViewer>(arguments);
}

// Shows the picture "src" to the class, as the cloud disk does, under the id "window".
const MemberCommand showImage("showImage", [](const QJsonObject &arguments) {
    const QJsonObject image{{QStringLiteral("fileId"), arguments.value(QStringLiteral("window"))},
        {QStringLiteral("fileName"), QStringLiteral("Picture")},
        {QStringLiteral("viewSrc"), arguments.value(QStringLiteral("src"))}};
    emit Extension::instance()->getObject<ICloudDiskMgr>()->imageShowRequested(
        QString::fromUtf8(QJsonDocument(image).toJson()));
    return QJsonValue();
});

// The picture as it shows: "center" and "size" as parts of the viewer; "ink" is where the middle of all that
// is red lies on the picture, from 0 to 1.
const MemberCommand imageView("imageView", [](const QJsonObject &arguments) {
    ImageViewer *shown = viewer(arguments);
    const QRectF place(shown->getImageContainerPoint(), shown->getImageContainerSize());
    QJsonObject view{{QStringLiteral("ready"), shown->hasPicture()},
        {QStringLiteral("angle"), shown->getImageRotate()}, {QStringLiteral("scale"), shown->getImageScale()},
        {QStringLiteral("center"),
            QJsonArray{place.center().x() / shown->width(), place.center().y() / shown->height()}},
        {QStringLiteral("size"),
            QJsonArray{place.width() / shown->width(), place.height() / shown->height()}}};

    const QImage image = shown->viewport()->grab().toImage().convertToFormat(QImage::Format_RGB32);
    QPointF sum;
    int count = 0;
    for (int y = 0; y < image.height(); ++y) {
        const auto *line = reinterpret_cast<const QRgb *>(image.constScanLine(y));
        for (int x = 0; x < image.width(); ++x) {
            if (qRed(line[x]) > 200 && qGreen(line[x]) < 90 && qBlue(line[x]) < 90) {
                sum += QPointF(x, y);
                ++count;
            }
        }
    }
    if (count > 0) {
        const QPointF middle = sum / count / image.devicePixelRatioF() - place.topLeft();
        view.insert(
            QStringLiteral("ink"), QJsonArray{middle.x() / place.width(), middle.y() / place.height()});
    }
    return view;
});

// Draws a red line over the picture, along "path" in the viewer.
const MemberCommand drawOnImage("drawOnImage", [](const QJsonObject &arguments) {
    using namespace BoardToolType;
    BoardTools::instance()->setCurrentTool(BoardToolPen(FreeHand, 12, Qt::red, Solid));
    QJsonObject drag = arguments;
    drag.insert(QStringLiteral("widget"), QStringLiteral("imageViewer"));
    MemberCommand::run(QStringLiteral("drag"), drag);
    BoardTools::instance()->setCurrentTool(BoardToolBase());
    return QJsonValue();
});

} // namespace
