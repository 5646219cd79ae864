#include "picturelist.h"

#include <algorithm>

namespace {

bool isSame(const FileKey &one, const FileKey &other)
{
    return !(one < other) && !(other < one);
}

} // namespace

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
    return !isEmpty() && isSame(current().key, key);
}

bool PictureList::turnTo(int index)
{
    if (index < 0 || index >= size())
        return false;
    m_isTurningBack = index < m_index;
    m_index = index;
    return true;
}

bool PictureList::remove(const FileKey &key)
{
    const int index = isCurrent(key) ? m_index : indexOf(key); // it may be here twice
    if (index < 0)
        return false;
    m_pictures.remove(index);
    if (index < m_index || (index == m_index && m_isTurningBack))
        --m_index;
    m_index = qBound(0, m_index, qMax(0, size() - 1));
    return true;
}

int PictureList::indexOf(const FileKey &key) const
{
    const auto found = std::find_if(m_pictures.begin(), m_pictures.end(),
        [&key](const PreviewFileItem &picture) { return isSame(picture.key, key); });
    return found == m_pictures.end() ? -1 : int(found - m_pictures.begin());
}
