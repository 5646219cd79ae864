#include "coursewareicons.h"

#include "sharingwidget/sharingwidget.h"

#include <QSet>
#include <QVector>

namespace {

const QSet<QString> &codeSuffixes()
{
    static const QSet<QString> suffixes
        = {"txt", "html", "htm", "css", "js", "as", "cpp", "c", "cc", "cxx", "h", "java", "md", "matlab",
            "pascal", "pl", "php", "py", "r", "rb", "ru", "sql", "swift", "rbx", "rx", "go"};
    return suffixes;
}

QString iconPath(const char *name)
{
    return QStringLiteral(":/CoursewareContainerWidget/images/CoursewareContainerWidget/%1.svg")
        .arg(QLatin1String(name));
}

const char *documentIcon(const QString &fileName)
{
    if (fileName.contains(QLatin1String("doc")))
        return "word";
    return fileName.contains(QLatin1String("epub")) ? "epub" : "PDF";
}

const char *webAppIcon(const QString &fileName)
{
    if (fileName.contains(QLatin1String("pgn")) || fileName.contains(QLatin1String("fen")))
        return "go";
    return fileName.contains(QLatin1String("sgf")) ? "weiqi" : "KVO";
}

const char *widgetIcon(int widgetType, const QString &fileName, const QString &fileId)
{
    switch (widgetType) {
    case SharingWidget::H5Ppt:
    case SharingWidget::PptV10:
    case SharingWidget::Ippt:
        return "PPT";
    case SharingWidget::Eppt:
        return "eppt";
    case SharingWidget::Video:
        return "mp4";
    case SharingWidget::Audio:
        return "MP3";
    case SharingWidget::Pdf:
        return documentIcon(fileName);
    case SharingWidget::CodeEditor:
        return "text";
    case SharingWidget::Eda:
        return webAppIcon(fileName);
    case SharingWidget::Edurl:
        return "KVO";
    case SharingWidget::WebShare:
    case SharingWidget::Vnc:
        return "web";
    case SharingWidget::StudyActivityHomework:
        return "task";
    case SharingWidget::HomeworkImageEditor:
    case SharingWidget::ImageShare:
    case SharingWidget::ExamImageEditor:
        return "jpg";
    case SharingWidget::Mirror:
    case SharingWidget::KvoMirror:
        return "mirror";
    case SharingWidget::Excel:
        return "execl";
    case SharingWidget::ExamShare:
    case 21: // no window of its own any more, but older members still name it
    case SharingWidget::TestPaperResource:
        return "exam";
    case SharingWidget::ExamResource:
        return "test";
    case SharingWidget::DocumentEditor:
        return "edoc";
    case SharingWidget::StudyActivity:
        return fileId.contains(QLatin1String("Exam")) ? "exam" : "LMS";
    case SharingWidget::MultWebShare:
        return "multwebshare";
    default:
        return "unknow";
    }
}

} // namespace

QString getWidgetTypeIconPath(int widgetType, const QString &fileName, const QString &fileId)
{
    return iconPath(widgetIcon(widgetType, fileName, fileId));
}

QString getFileSuffixIconPath(const QString &fileName)
{
    struct Family
    {
        const char *icon;
        QSet<QString> suffixes;
    };
    static const QVector<Family> families = {
        {"mp4",
            {"mp4", "3gp", "mpg", "mpeg", "3g2", "avi", "flv", "wmv", "h264", "m4v", "mj2", "mov", "ogg",
                "ogv", "rm", "qt", "vob", "webm"}},
        {"word", {"doc", "docx"}},
        {"execl", {"xls", "xlsx", "csv"}},
        {"text", codeSuffixes()},
        {"MP3", {"mp3", "wav", "wma", "acc", "flac", "m4a", "oga", "aac", "opus"}},
        {"PPT", {"ppt", "pptx", "pptm", "pptippt"}},
        {"eppt", {"eppt"}},
        {"PDF", {"pdf"}},
        {"jpg", {"jpg", "jpeg", "png", "bmp"}},
        {"KVO", {"edt", "edu", "eda", "edp", "edv", "edlink", "edx"}},
        {"weiqi", {"sgf"}},
        {"go", {"fen", "pgn"}},
        {"epub", {"epub"}},
        {"edoc", {"edoc"}},
    };

    const QString suffix = fileName.mid(fileName.lastIndexOf(QLatin1Char('.')) + 1);
    for (const Family &family : families) {
        if (family.suffixes.contains(suffix))
            return iconPath(family.icon);
    }
    return iconPath("unknow");
}

bool isCodeFileSuffix(const QString &suffix)
{
    return codeSuffixes().contains(suffix);
}
