/*
 * Shows a print dialog at once while a pool thread writes the picture into a PDF file of one A4
 * page. When the file is done, the panel in the dialog prints it or shows the failure, and its
 * signals close the dialog.
 */
#include "pictureprinting.h"

#include "kvoprintwidget.h"
#include "scaledpicture.h"

#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/kvocustomnormaldialog.h>
#include <KvoWidgets/simplemessagepopup.h>

#include <QFileInfo>
#include <QFutureWatcher>
#include <QPainter>
#include <QPdfWriter>
#include <QtConcurrent>
#include <QUrl>

namespace {

bool writePdf(const QImage &picture, int angle, const QString &path)
{
    constexpr int Resolution = 300; // dots per inch
    constexpr int Margin = 10; // mm

    // Turned before the page is laid out, so that a quarter turn also changes the paper's
    // orientation.
    const QImage turned = angle == 0 ? picture : picture.transformed(QTransform().rotate(angle));
    QPdfWriter writer(path);
    writer.setResolution(Resolution);
    writer.setPageLayout(QPageLayout(QPageSize(QPageSize::A4),
        turned.width() > turned.height() ? QPageLayout::Landscape : QPageLayout::Portrait,
        QMarginsF(Margin, Margin, Margin, Margin), QPageLayout::Millimeter));

    QPainter painter(&writer);
    // Small pictures are enlarged too. Inside the margins, landscape A4 has about 3271 x 2244
    // dots, so a picture of 4000 x 3000 becomes about 2992 x 2244.
    QRect place(QPoint(), turned.size().scaled(writer.width(), writer.height(), Qt::KeepAspectRatio));
    place.moveCenter(QRect(0, 0, writer.width(), writer.height()).center());
    painter.drawImage(place, turned);
    // When the file couldn't be opened, the painter never became active, and end() returns false.
    return painter.end();
}

} // namespace

void printPicture(const ScaledPicture &picture, int angle, const QString &name, QWidget *window)
{
    auto *dialog = new KvoCustomNormalDialog(2, window);
    auto *panel = new KvoPrintWidget(dialog);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->setTitleText(qtTrId("ID_Print"));
    dialog->setCenterWidget(panel);
    // The message goes over the window behind, because the dialog is about to close and be
    // deleted.
    QObject::connect(panel, &KvoPrintWidget::signalSucessPrint, dialog, [dialog, panel, name] {
        SimpleMessagePopup::popupSimpleMessage(panel->successText(name), dialog->parentWidget());
        dialog->accept();
    });
    QObject::connect(panel, &KvoPrintWidget::signalCancelPrint, dialog, &QDialog::reject);
    QObject::connect(panel, &KvoPrintWidget::signalErrorPrint, dialog, [dialog] {
        SimpleMessagePopup::popupSimpleMessage(qtTrId("ID_PrintDevice_Error"), dialog->parentWidget());
        dialog->reject();
    });
    panel->startPrintTimer();
    dialog->open();

    const auto folder = std::make_shared<QTemporaryDir>();
    const QString path = folder->filePath(
        QFileInfo(KvoUtils::toPathEscaped(name)).completeBaseName() + QStringLiteral(".pdf"));
    // Closing the dialog deletes the panel and with it this watcher, so a late result reaches
    // nobody. The handler and the task share the temporary folder: it outlasts the writing, stays
    // while the panel may still read the file, and is removed with its last holder.
    auto *writing = new QFutureWatcher<bool>(panel);
    QObject::connect(writing, &QFutureWatcherBase::finished, panel, [panel, writing, folder, path] {
        if (writing->result())
            panel->startPrint(QUrl::fromLocalFile(path));
        else
            panel->setPrintFailed();
    });
    writing->setFuture(
        QtConcurrent::run([picture, angle, folder, path] { return writePdf(picture.full(), angle, path); }));
}
