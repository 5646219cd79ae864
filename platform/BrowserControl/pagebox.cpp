/*
 * Shows a page's messages, questions and file dialogs as children of its widget, and paints open
 * message boxes into a picture of the page. Showing one runs an event loop in exec(), during which
 * the page may be deleted and take the dialog along. Hence the QPointers, which are looked at
 * again afterwards.
 */
#include "pagebox.h"

#include "qcefwebpage.h"

#include <KvoBasicWidgets/kvomessagebox.h>
#include <KvoUtils/commoneventfilter.h>

#include <QFileDialog>
#include <QLineEdit>
#include <QPainter>

static constexpr int LongestText = 1000; // the box must fit on the screen

bool PageBox::show(BrowserEngineClient::Box box, QWidget *page, int theme, const QString &text,
    QString *input, const std::function<void()> &changed)
{
    auto content = QSharedPointer<CustomMessageBoxPod>::create();
    QPointer<QLineEdit> line;
    if (input) {
        line = new QLineEdit(*input);
        content->widget = line;
    }
    const bool isMessage = box == BrowserEngineClient::Box::Message;
    const QMessageBox::StandardButtons buttons
        = isMessage ? QMessageBox::Ok : QMessageBox::Ok | QMessageBox::Cancel;
    const auto look = theme == QCefWebPage::ClassroomTheme ? KvoMessageBox::Classroom : KvoMessageBox::Light;

    // The page's child: it goes when the page does, also while it is open.
    QPointer<KvoMessageBox> dialog = new KvoMessageBox(
        page, look, qtTrId("ID_browser_PageSays"), text.left(LongestText), buttons, QMessageBox::Ok, content);
    for (const QEvent::Type change : {QEvent::Move, QEvent::UpdateRequest}) {
        auto *changes = new CommonEventFilter(dialog, change, [](QEvent *) { return true; });
        dialog->installEventFilter(changes);
        // With the page as context, changed is no longer called once the page is gone.
        QObject::connect(changes, &CommonEventFilter::eventTriggred, page, changed);
    }
    if (line) {
        line->selectAll();
        line->setFocus();
    }
    const bool accepted = dialog->exec() == QMessageBox::Ok;
    // On Cancel, or when the line has gone with the page, input keeps its preset.
    if (line && accepted)
        *input = line->text();
    delete dialog;
    return accepted;
}

void PageBox::paintInto(QImage &picture, const QWidget *page)
{
    for (auto *box : page->findChildren<KvoMessageBox *>(QString(), Qt::FindDirectChildrenOnly)) {
        if (!box->isVisible() || picture.isNull())
            continue;
        QPainter painter(&picture);
        // The painter already applies the picture's pixel ratio, so it is divided out here. A
        // picture 1600 pixels wide with ratio 2, for a page 400 wide, gives 1600 / 400 / 2 = 2.
        const double ratio = double(picture.width()) / page->width() / picture.devicePixelRatio();
        painter.scale(ratio, ratio);
        // The box is a window of its own, so its position is on the screen, not in the page.
        painter.drawPixmap(page->mapFromGlobal(box->pos()), box->grab());
    }
}

QStringList PageBox::chooseFiles(BrowserEngineClient::Files files, QWidget *page)
{
    // Indexed by the value of Files, so the order must follow that enum.
    constexpr QFileDialog::FileMode Modes[]
        = {QFileDialog::ExistingFile, QFileDialog::ExistingFiles, QFileDialog::Directory};
    const QPointer<QFileDialog> dialog = new QFileDialog(page);
    dialog->setFileMode(Modes[int(files)]);
    const bool accepted = dialog->exec() == QDialog::Accepted;
    const QStringList chosen = dialog && accepted ? dialog->selectedFiles() : QStringList();
    delete dialog;
    return chosen;
}
