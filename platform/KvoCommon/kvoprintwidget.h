#pragma once

#include "printjob.h"

#include <QTemporaryDir>
#include <QWidget>

#include <memory>

class FileDownloader;
class QComboBox;
class QLabel;
class QPushButton;
class QUrl;
class WaitingBar;

// Prints a PDF file or a plain text: waits until the caller knows where it lies, fetches it, and lets the
// user choose a printer or a file to print into. The caller shows it and takes it away.
class KvoPrintWidget final : public QWidget
{
    Q_OBJECT

public:
    explicit KvoPrintWidget(QWidget *parent);
    ~KvoPrintWidget() override;

    // While the file is being prepared.
    void startPrintTimer();
    void stopPrintTimer(); // the user isn't waiting any more

    void setDocumentName(const QString &name) { m_name = name; } // else as the cloud calls the file
    void startPrint(const QUrl &document);
    void setPrintFailed(); // there is nothing to print

    // What to tell the user of the document once it is printed: where its pages are.
    QString successText(const QString &document) const;
    QString problem() const { return m_problem; } // after an error, in the printer's words; may be empty

signals:
    void signalCancelPrint();
    void signalSucessPrint();
    void signalErrorPrint(); // the printer failed, or the file could not be written

private:
    enum State { Preparing, Choosing, Printing, Failed };
    void setState(State state);
    void findPrinters();
    void offerPrinters(const QStringList &names, const QString &usual);
    void print();
    void printTo(const QString &printer, const QString &path); // one of them

    State m_state;
    QLabel *m_text;
    WaitingBar *m_bar;
    QComboBox *m_printers; // the last entry: into a file
    QPushButton *m_cancel;
    QPushButton *m_print;

    const QTemporaryDir m_folder;
    FileDownloader *m_downloader;
    QString m_name; // without suffix
    QString m_document; // as it was fetched
    QString m_file;
    QString m_problem;
    std::unique_ptr<PrintJob, PrintJob::Leave> m_job;
};
