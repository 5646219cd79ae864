#pragma once

#include "previewfileitem.h"

#include <QVector>

// The pictures that the user turns through, and the one he has turned to.
class PictureList final
{
public:
    PictureList() = default;
    PictureList(const QVector<PreviewFileItem> &pictures, int index);
    // Those among the files; index is that of a picture in all of them.
    static PictureList among(const QVector<PreviewFileItem> &files, int index);

    bool isEmpty() const { return m_pictures.isEmpty(); }
    int size() const { return m_pictures.size(); }
    int index() const { return m_index; }
    const PreviewFileItem &current() const { return m_pictures.at(m_index); } // not of an empty list
    bool isCurrent(const FileKey &key) const;

    bool turnTo(int index); // false: there is no such picture

    // It can't be shown: the user goes on the same way, or back where the list ends.
    void removeCurrent();

private:
    QVector<PreviewFileItem> m_pictures;
    int m_index = 0;
    bool m_isTurningBack = false;
};
