/*
 * Answers what sort of content a window holds, from two sources: the file name, sorted by
 * FileTypes, and the window type, whose traits come from WindowFactory. isCoursewareType() joins
 * both, so a window counts as courseware if either its type or its file name says so.
 */
#include "sharingwidget.h"

#include "common/filetypes.h"
#include "sharingwidgetmgr/windowfactory.h"

bool SharingWidget::isPptType() const
{
    const FileTypes::Sort sort = FileTypes::sortOf(m_filename);
    return sort == FileTypes::Slides || sort == FileTypes::OwnSlides;
}

bool SharingWidget::isPdfType() const
{
    return FileTypes::sortOf(m_filename) == FileTypes::Pdf;
}

bool SharingWidget::isEpubType() const
{
    return FileTypes::sortOf(m_filename) == FileTypes::Epub;
}

bool SharingWidget::isWordType() const
{
    return FileTypes::sortOf(m_filename) == FileTypes::Word;
}

bool SharingWidget::isAudioType() const
{
    return FileTypes::sortOf(m_filename) == FileTypes::Audio;
}

bool SharingWidget::isVideoType() const
{
    return FileTypes::sortOf(m_filename) == FileTypes::Video;
}

// Goes by the window type alone; the file name plays no part.
bool SharingWidget::isDocumentType() const
{
    return WindowFactory::kindOf(m_widgetType).traits.testFlag(WindowKind::Document);
}

bool SharingWidget::isCoursewareType() const
{
    return isDocumentType() || isAudioType() || isVideoType();
}
