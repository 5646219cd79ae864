#include "sharingwidget.h"

#include "common/filetypes.h"
#include "coursewarefiledetail/fileviewtrack.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoUtils/kvoutils.h>
#include <LinkEngine/model.h>

PlayerKind SharingWidget::playerKindOf(WidgetType type)
{
    switch (type) {
    case PptV10:
        return DeckV10;
    case Ippt:
        return IpptDeck;
    case Eppt:
        return EpptDeck;
    default:
        return PlainDeck;
    }
}

bool SharingWidget::isSlideKind() const
{
    return m_widgetType == H5Ppt || playerKindOf(m_widgetType) != PlainDeck;
}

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

bool SharingWidget::isDocumentType() const
{
    return WindowFactory::kindOf(m_widgetType).traits.testFlag(WindowKind::Document);
}

bool SharingWidget::isCoursewareType() const
{
    return isDocumentType() || isAudioType() || isVideoType();
}

// --- Usage events

void SharingWidget::sendFileViewOperationTrack(int operation)
{
    trackFileViewOperation(m_fileKey, m_fileKey.fileType, operation, true, m_pageCount, m_fileLength);
}

void SharingWidget::trackSlidesClosed() const
{
    const QPointer<Model> model = Model::getInstance();
    KvoUtils::sendKvoPptTrack(userFileIdOf(fileId()), playerKindOf(m_widgetType), 3, true,
        model ? model->getCourseId() : 0, model ? model->getClassroomId() : 0);
}

void SharingWidget::trackOperationNormalInfo(QMap<QString, QVariant> &params) const
{
    if (const QPointer<Model> model = Model::getInstance()) {
        model->getCommonTrackParams(params);
        params[QStringLiteral("group_id")] = int(model->getGroupId(0));
    }
    params[QStringLiteral("user_file_id")] = fileId().section(QLatin1Char('-'), 0, 0);
    params[QStringLiteral("file_name")] = filename();
    params[QStringLiteral("window_size")] = m_widgetMgr->getFullScreen()
        ? QStringLiteral("全屏")
        : QStringLiteral("%1*%2").arg(m_area.width()).arg(m_area.height());
}
