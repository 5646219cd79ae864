/*
 * Takes one document from its download to the printer or into a PDF file, with setState() deciding
 * what the panel shows at each stage. startPrint() fetches it into a temporary folder, and a first
 * PrintJob finds out whether it can be printed. Then the printers are looked up on another thread
 * and offered. The user's choice starts a second PrintJob, whose end is told by a signal. m_job
 * holds one job at a time, so each new one replaces the last.
 */
#include "kvoprintwidget.h"

#include <KvoBase/kvosettings.h>
#include <KvoUtils/filedownloader.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/waitingbar.h>

#include <async/qtfuture.h>
#include <QApplication>
#include <QComboBox>
#include <QFileDialog>
#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPrinterInfo>
#include <QPushButton>
#include <QtConcurrent>

KvoPrintWidget::KvoPrintWidget(QWidget *parent)
    : QWidget(parent)
    , m_text(new QLabel(this))
    , m_bar(new WaitingBar(this))
    , m_printers(new QComboBox(this))
    , m_cancel(new QPushButton(this))
    , m_print(new QPushButton(qtTrId("ID_Print"), this))
    , m_downloader(new FileDownloader(this))
{
    m_text->setWordWrap(true);
    m_text->setFixedWidth(320);
    m_print->setDefault(true);
    // This button is also the "Ok" of the failed state, so signalCancelPrint() ends that one as
    // well.
    connect(m_cancel, &QPushButton::clicked, this, [this] {
        m_job.reset();
        emit signalCancelPrint();
    });
    connect(m_print, &QPushButton::clicked, this, &KvoPrintWidget::print);

    connect(m_downloader, &FileDownloader::finished, this, [this] {
        // With neither printer nor path this job only checks the document; printers are looked for
        // once it has said yes.
        m_job.reset(new PrintJob(m_document, QString(), QString(), nullptr));
        connect(m_job.get(), &PrintJob::finished, this,
            [this](bool canPrint) { canPrint ? findPrinters() : setPrintFailed(); });
    });
    connect(m_downloader, &FileDownloader::error, this, &KvoPrintWidget::setPrintFailed);

    auto *buttons = new QHBoxLayout;
    buttons->setSpacing(8);
    buttons->addStretch();
    buttons->addWidget(m_cancel);
    buttons->addWidget(m_print);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(24, 12, 24, 20);
    layout->setSpacing(16);
    layout->addWidget(m_text);
    layout->addWidget(m_bar);
    layout->addWidget(m_printers);
    layout->addLayout(buttons);
    // Comes last because it uses the widgets made above and gives m_state its first value.
    setState(Preparing);
}

KvoPrintWidget::~KvoPrintWidget() = default;

void KvoPrintWidget::setState(State state)
{
    // In the order of State, which is the index: Printing is 2 and takes the third text.
    static constexpr const char *Texts[] = {
        "ID_PrintPanel_Preparing", "ID_PrintPanel_Choose", "ID_PrintPanel_Printing", "ID_PrintPanel_Failed"};
    m_state = state;
    m_text->setText(qtTrId(Texts[state]));
    m_bar->setVisible(state == Preparing || state == Printing);
    m_printers->setVisible(state == Choosing);
    m_print->setVisible(state == Choosing);
    m_cancel->setText(qtTrId(state == Failed ? "ID_Ok" : "ID_Cancel"));
}

void KvoPrintWidget::startPrintTimer()
{
    // A call that comes after the preparation has ended must not start the bar again.
    if (m_state == Preparing)
        m_bar->start();
}

void KvoPrintWidget::stopPrintTimer()
{
    m_bar->stop();
    m_job.reset();
}

void KvoPrintWidget::startPrint(const QUrl &document)
{
    // A name set before wins; the suffix still comes from the URL. Without one, "report.v2.pdf"
    // gives the name "report.v2" and the suffix "pdf".
    if (m_name.isEmpty())
        m_name = QFileInfo(document.fileName()).completeBaseName();
    const QString suffix = QFileInfo(document.fileName()).suffix();
    m_document = m_folder.filePath(KvoUtils::toPathEscaped(m_name + QLatin1Char('.') + suffix));
    m_downloader->setFileLocation(m_document);
    m_downloader->setTargetUrl(document);
    m_downloader->startDownload();
}

void KvoPrintWidget::setPrintFailed()
{
    m_bar->stop();
    setState(Failed);
}

// Their server may not answer. The program ends without waiting for it, as it would for its usual threads.
void KvoPrintWidget::findPrinters()
{
    using Printers = std::pair<QStringList, QString>;
    // Never deleted, since the destructor of a QThreadPool waits for its threads.
    static auto *const threads = new QThreadPool;
    const auto find
        = [] { return Printers(QPrinterInfo::availablePrinterNames(), QPrinterInfo::defaultPrinterName()); };
    KvoFuture::observe(QtConcurrent::run(threads, find))
        .subscribe(
            this, [this](const Printers &printers) { offerPrinters(printers.first, printers.second); },
            [] {});
}

void KvoPrintWidget::offerPrinters(const QStringList &names, const QString &usual)
{
    m_bar->stop();
    m_printers->addItems(names);
    // A usual printer that is empty or not in the list changes nothing, and the first one stays
    // chosen. Without printers the entry added next becomes the current one.
    m_printers->setCurrentText(usual);
    // Must stay the last entry: print() knows it by its position, not by its text.
    m_printers->addItem(qtTrId("ID_PrintPanel_File"));
    setState(Choosing);
    m_print->setFocus();
}

void KvoPrintWidget::print()
{
    // Two printers make three entries: indexes 0 and 1 are below 2 and name a printer, index 2
    // goes on to the file dialog.
    if (m_printers->currentIndex() < m_printers->count() - 1) {
        printTo(m_printers->currentText(), QString());
        return;
    }

    const QString folder = KvoSettings::instance()->getSaveAsFilesPath();
    // Of the window behind: from this one it would get the panel's colours.
    auto *dialog = new QFileDialog(
        window()->parentWidget(), qtTrId("ID_PrintPanel_File"), folder, QStringLiteral("PDF (*.pdf)"));
    // The dialog is a child of the other window, so it would outlive this panel.
    connect(this, &QObject::destroyed, dialog, &QObject::deleteLater);
    // The dialog is deleted on closing, whether accepted or cancelled, so the panel becomes usable
    // again either way.
    connect(dialog, &QObject::destroyed, this, [this] { setEnabled(true); });
    setEnabled(false);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->setAcceptMode(QFileDialog::AcceptSave);
    dialog->setDefaultSuffix(QStringLiteral("pdf"));
    dialog->selectFile(m_name + QStringLiteral(".pdf"));
    connect(dialog, &QFileDialog::fileSelected, this, [this](const QString &path) {
        KvoSettings::instance()->setSaveAsFilesPath(path);
        printTo(QString(), path);
    });
    // The panel takes the keys back for a moment: after it a new name would be added to this one.
    connect(qApp, &QApplication::focusChanged, dialog, [dialog](const QWidget *, QWidget *now) {
        auto *name = qobject_cast<QLineEdit *>(now);
        // The preset name counts as untouched while the cursor is still at its end, for
        // "report.pdf" at 10. Once the user has typed or moved the cursor, nothing is selected
        // over it.
        const bool isUntouched = name && !name->isModified() && name->cursorPosition() == name->text().size();
        if (isUntouched && name->window() == dialog)
            name->selectAll();
    });
    dialog->open();
}

QString KvoPrintWidget::successText(const QString &document) const
{
    // m_file is set by printTo() and empty for a printer, so this is right only after printing has
    // begun.
    return m_file.isEmpty() ? qtTrId("ID_PrintPanel_Printed").arg(document)
                            : qtTrId("ID_PrintPanel_Written").arg(QFileInfo(m_file).fileName());
}

void KvoPrintWidget::printTo(const QString &printer, const QString &path)
{
    setState(Printing);
    setFocus(); // else "Cancel" has it, and a second Return presses that
    m_bar->setValue(0);
    m_file = path;
    m_job.reset(new PrintJob(m_document, printer, path, nullptr));
    connect(m_job.get(), &PrintJob::progress, this, [this](int page, int pageCount) {
        // The page count is known only from the job, so the range comes with each report, before
        // the value that must lie in it.
        m_bar->setRange(0, pageCount);
        m_bar->setValue(page);
    });
    connect(m_job.get(), &PrintJob::finished, this, [this](bool success, const QString &problem) {
        // Stored before the signals, so that their receivers can already read problem().
        m_problem = problem;
        if (success)
            emit signalSucessPrint();
        else
            emit signalErrorPrint();
    });
}
