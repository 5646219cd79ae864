#include "coursewareicons.h"

#include "common/filetypes.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr/windowfactory.h"

namespace {

constexpr int OldExamType = 21; // has no window any more, but older members still name it

QString iconPath(const QString &name)
{
    return QStringLiteral(":/CoursewareContainerWidget/images/CoursewareContainerWidget/%1.svg").arg(name);
}

const char *iconOf(FileTypes::Sort sort)
{
    switch (sort) {
    case FileTypes::Video:
        return "mp4";
    case FileTypes::Audio:
        return "MP3";
    case FileTypes::Word:
        return "word";
    case FileTypes::Spreadsheet:
        return "execl";
    case FileTypes::Code:
        return "text";
    case FileTypes::Slides:
        return "PPT";
    case FileTypes::OwnSlides:
        return "eppt";
    case FileTypes::Pdf:
        return "PDF";
    case FileTypes::Epub:
        return "epub";
    case FileTypes::Picture:
        return "jpg";
    case FileTypes::Courseware:
        return "KVO";
    case FileTypes::GoGame:
        return "weiqi";
    case FileTypes::ChessGame:
        return "go";
    case FileTypes::OnlineDocument:
        return "edoc";
    case FileTypes::Other:
        break;
    }
    return "unknow";
}

} // namespace

QString getWidgetTypeIconPath(int widgetType, const QString &fileName, const QString &fileId)
{
    const int type = widgetType == OldExamType ? SharingWidget::ExamShare : widgetType;
    return iconPath(WindowFactory::kindOf(type).icon(fileName, fileId));
}

QString getFileSuffixIconPath(const QString &fileName)
{
    return iconPath(QLatin1String(iconOf(FileTypes::sortOf(fileName))));
}

bool isCodeFileSuffix(const QString &suffix)
{
    return FileTypes::sortOfSuffix(suffix) == FileTypes::Code;
}
