#pragma once

#include <QImage>
#include <QProcess>
#include <QVector>

#include <atomic>

// A PDF document that a program of its own reads and draws, see pageprogram/: a damaged or heavy one harms
// nobody. For threads that may wait.
class DocumentPages final
{
public:
    static QString program(); // its file

    // Nothing is waited for any more as soon as isStopped is set.
    DocumentPages(const QString &file, const std::atomic<bool> &isStopped);
    ~DocumentPages();

    QVector<QSizeF> sizes(); // in points; empty: it can't be read
    void order(int page, const QSize &size); // the program draws it while its caller does something else
    QImage take(); // what was ordered; null: it can't be drawn

private:
    QByteArray ask(const QByteArray &request);
    void send(const QByteArray &request);
    int receiveSize(); // of the answer
    bool receive(char *bytes, qint64 size);

    const std::atomic<bool> &m_isStopped;
    QSize m_ordered;
    QProcess m_program;
};
