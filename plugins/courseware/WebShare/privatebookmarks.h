#pragma once

#include <QList>
#include <QObject>
#include <QSet>

// The pages that the user has kept, as the cloud has them.
class PrivateBookmarks final : public QObject
{
    Q_OBJECT

public:
    static constexpr int Most = 200;

    explicit PrivateBookmarks(QObject *parent);

    bool isFetched() const { return m_isFetched; }
    int bookmarkCount() const { return m_markList.size(); }
    bool isFull() const { return m_markList.size() > Most; }
    bool isBookmarked(const QString &url) const { return idOf(url) >= 0; }
    int idOf(const QString &url) const; // -1: it is none
    QString toJson() const; // [{"id", "name", "url"}]

    // Each is answered by one signal. What is already under way isn't asked for again.
    void getPrivateBookMarks();
    void add(const QString &name, const QString &url);
    void remove(int id);

signals:
    void fetched();
    void fetchFailed(const QString &reason);
    void added();
    void addFailed(const QString &reason);
    void removed(int id);
    void removeFailed(const QString &reason);

private:
    struct MarkInfo
    {
        int id;
        QString name;
        QString url;
    };

    QList<MarkInfo> m_markList;
    bool m_isFetched = false;
    bool m_isGettingBookMarks = false;
    bool m_isListOld = false; // that is on its way: it has changed since
    QSet<QString> m_adding; // addresses
    QSet<int> m_removing;
};
