#pragma once

#include <QColor>
#include <QProcess>

#include <csignal>

// See livewatcher.cpp.
class LiveWatcher final
{
public:
    LiveWatcher(const QString &room, quint64 uid, int others = 0)
    {
        m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_process.start(QStringLiteral(LIVE_WATCHER), {room, QString::number(uid), QString::number(others)});
    }
    ~LiveWatcher()
    {
        m_process.closeWriteChannel();
        m_process.waitForFinished();
    }

    void suspend(bool suspended) { ::kill(pid_t(m_process.processId()), suspended ? SIGSTOP : SIGCONT); }

    // Whether the last picture has this colour in its middle, but for what coding changes: beside noise that
    // is a good deal.
    bool shows(const QColor &colour)
    {
        while (m_process.canReadLine()) {
            const QList<QByteArray> words = m_process.readLine().trimmed().split(' ');
            m_time = words.first().toLongLong();
            m_colour = QColor(QString::fromLatin1(words.last()));
        }
        constexpr int Near = 32;
        return m_colour.isValid() && qAbs(m_colour.red() - colour.red()) < Near
            && qAbs(m_colour.green() - colour.green()) < Near && qAbs(m_colour.blue() - colour.blue()) < Near;
    }
    qint64 time() const { return m_time; } // of that picture: ms since the epoch

private:
    QProcess m_process;
    QColor m_colour;
    qint64 m_time = 0;
};
