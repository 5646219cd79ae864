#pragma once

#include <KvoCommon/pageprogram/pagemessages.h>

#include <QImage>
#include <QMetaType>
#include <QObject>
#include <QPointer>

class QProcess;

// A page to render: its number, counted from 0, the size of its whole picture in device pixels, and the part
// of that picture which is wanted.
struct RenderData
{
    int page = 0;
    QSize size;
    QRect part;
};
Q_DECLARE_METATYPE(RenderData)

// Has a document read and rendered by a program of its own, KvoCommon/pageprogram/. So nobody waits when a
// file takes minutes or dies of it, and whatever goes on ends at once with this object.
//
// Answers come by signal, never inside a call.
class PageRenderer final : public QObject
{
    Q_OBJECT

public:
    enum Priority { First, Last }; // on a busy computer

    explicit PageRenderer(Priority priority, QObject *parent = nullptr);
    ~PageRenderer() override;

    // Ends what goes on for the document before. An empty name: there is none, and no request has an answer.
    void open(const QString &file);

public slots:
    void describe();
    // In place of the page that is being rendered, which then has no answer.
    void renderPage(const RenderData &data);

signals:
    void opened(const QSizeF &firstPage);
    // Instead of opened() or described(). The code is -2 when it is no document that can be shown, -3 when it
    // needs a password, and Indigestible when reading it takes too much.
    void failed(int code, const QString &text);
    void described(const QVector<QSizeF> &pageSizes, const QVector<PdfBookmark> &bookmarks);
    void pageReady(const RenderData &data, const QImage &image); // null when the page can't be shown

public:
    static constexpr int Indigestible = -4;

private:
    struct Request
    {
        PageRequest kind;
        RenderData page;
    };

    void start();
    void stop();
    void ask(const Request &request);
    void send(const Request &request);
    void receive();
    void take(const QByteArray &answer);
    void onProgramEnded();

    const Priority m_priority;
    QString m_file;
    bool m_isOpen = false;
    QPointer<QProcess> m_program; // gone before this when the application ends
    QVector<Request> m_requests; // the program works on the first one
    QByteArray m_answer; // as far as it has come
    int m_received = -1; // bytes of it; -1: its size isn't known
};
