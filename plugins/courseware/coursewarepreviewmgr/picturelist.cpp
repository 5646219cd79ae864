#include "picturelist.h"

PictureList::PictureList(const QVector<PreviewFileItem> &pictures, int index)
    : m_pictures(pictures)
    , m_index(index)
{ }

PictureList PictureList::among(const QVector<PreviewFileItem> &files, int index)
{
    PictureList list;
    for (int i = 0; i < files.size(); ++i) {
        if (i == index)
            list.m_index = list.size();
        if (files.at(i).isImageFile())
            list.m_pictures.append(files.at(i));
    }
    return list;
}

bool PictureList::isCurrent(const FileKey &key) const
{
    return !isEmpty() && !(current().key < key) && !(key < current().key);
}

bool PictureList::turnTo(int index)
{
    if (index < 0 || index >= size())
        return false;
    m_isTurningBack = index < m_index;
    m_index = index;
    return true;
}

void PictureList::removeCurrent()
{
    m_pictures.remove(m_index);
    if (m_isTurningBack)
        --m_index;
    m_index = qBound(0, m_index, qMax(0, size() - 1));
}
