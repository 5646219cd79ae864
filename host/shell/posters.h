#pragma once

#include <QByteArray>
#include <QStringList>
#include <QUrl>

#include <vector>

class QJsonObject;

// A board file or a picture that hangs on the class's board.
struct Poster
{
    QString key; // of at most 16 letters: the file, whatever it holds
    QUrl url; // of this version of it, where its server knows how to keep it
    QString name;
    bool isEditable = true;
    double page = 0; // that shows, as KvoXPainter counts
    quint64 hungBy = 0; // the member who has opened it last
};

// What hangs on the class's board, and what of it shows. All members take the same steps in the same order,
// so all have the same.
class Posters final
{
public:
    static constexpr int LongestName = 255; // letters, as of a window

    static QByteArray hanging(const Poster &poster); // or shows one that hangs there, in this version
    static QByteArray showing(const QString &key); // empty: the board itself
    static QByteArray turning(const QString &key, double page);
    static QByteArray removing(const QString &key); // then shows what did before
    void take(const QByteArray &step, quint64 uid = 0); // from another member: it may hold anything

    const std::vector<Poster> &all() const { return m_posters; } // in the order in which they were hung
    const std::vector<Poster> &removed() const { return m_removed; } // and may be drawn on
    const Poster *find(const QString &key) const;
    const Poster *shown() const; // null: the board itself
    bool isFull() const { return m_posters.size() >= Most; }

private:
    static constexpr size_t Most = 20;

    void hang(const QString &key, const QJsonObject &step, quint64 uid);
    void remove(std::vector<Poster>::iterator poster);

    std::vector<Poster> m_posters;
    std::vector<Poster> m_removed; // the last ones
    QStringList m_shown; // the last one shows
};
