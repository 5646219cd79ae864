#pragma once

#include <QByteArray>
#include <QDataStream>
#include <QRect>
#include <QSize>
#include <QString>
#include <QVector>

// What a page view and the program that reads its document say to each other. Each message is led by its
// size, a quint32. Every request has one answer, in the same order.
enum class PageRequest : quint8 {
    Open, // file, whether others go first → error code (0: none), its text id, size of the first page
    Describe, // → sizes of all pages, bookmarks
    // Page, size of its picture, part of that → the part as 32-bit pixels without gaps. Nothing when there is
    // no such page.
    Render,
};

struct PdfBookmark
{
    int level = 0;
    QString title;
    int page = 0; // from 0
};

inline QDataStream &operator<<(QDataStream &out, const PdfBookmark &bookmark)
{
    return out << bookmark.level << bookmark.title << bookmark.page;
}

inline QDataStream &operator>>(QDataStream &in, PdfBookmark &bookmark)
{
    return in >> bookmark.level >> bookmark.title >> bookmark.page;
}

template <class... Values>
QByteArray pageMessage(const Values &...values)
{
    QByteArray bytes;
    QDataStream out(&bytes, QIODevice::WriteOnly);
    (out << ... << values);
    return bytes;
}
