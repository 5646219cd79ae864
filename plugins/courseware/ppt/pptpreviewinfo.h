#pragma once

#include <QMetaType>
#include <QPixmap>
#include <QString>

// One slide of a deck, as its player lists it.
class PptPreviewInfo final
{
public:
    PptPreviewInfo() = default;
    PptPreviewInfo(int index, const QString &title, const QString &note, int showIndex, bool show)
        : m_index(index)
        , m_title(title)
        , m_note(note)
        , m_showIndex(showIndex)
        , m_show(show)
    { }

    int index() const { return m_index; } // as the player counts
    int showIndex() const { return m_showIndex; } // as the user counts
    QString title() const { return m_title; }
    QString note() const { return m_note; }
    bool isShow() const { return m_show; } // false: the deck passes it over
    QPixmap thumbnail() const { return m_thumbnail; } // null until it has come
    void setThumbnail(const QPixmap &thumbnail) { m_thumbnail = thumbnail; }
    bool isCurrent() const { return m_current; }
    void setCurrent(bool current) { m_current = current; }

private:
    int m_index = 0;
    QString m_title;
    QString m_note;
    int m_showIndex = 0;
    bool m_show = false;
    QPixmap m_thumbnail;
    bool m_current = false;
};

Q_DECLARE_METATYPE(PptPreviewInfo)
