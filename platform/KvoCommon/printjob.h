#pragma once

#include <QObject>
#include <QString>

#include <atomic>
#include <memory>

class QThread;

// Prints a PDF file, or a text in a ".txt" file, on a thread of its own. The job has the file's name. Its end
// stops the printing at once.
class PrintJob final : public QObject
{
    Q_OBJECT

public:
    // printer: its name; empty: into the PDF file at that path, which appears when it is whole. Both empty:
    // it only looks whether there is something to print.
    PrintJob(const QString &document, const QString &printer, const QString &path, QObject *parent);
    ~PrintJob() override; // waits until it has stopped

    // Stops it too, and waits for nothing: a page is still being packed, or the printers' server doesn't
    // answer.
    struct Leave
    {
        void operator()(PrintJob *job) const;
    };

signals:
    void progress(int page, int pageCount);
    void finished(bool success, const QString &problem); // in the printer's words; may be empty

private:
    bool print(const QString &document, const QString &printer, const QString &path);
    template <class Device>
    bool printPages(const QString &document, Device &device);

    std::atomic<bool> m_isStopped{false};
    QString m_problem;
    bool m_isLeft = false;
    bool m_hasEnded = false;
    const std::unique_ptr<QThread> m_thread;
};
