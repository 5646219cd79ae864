/*
 * Finds the sort of a file by its suffix, in one hash that is filled from a built-in table on
 * first use and can grow through add(). The functions differ in how they cut the suffix out:
 * sortOf() and isPicture() take the whole name where there is no dot, while those that ask
 * QFileInfo get an empty suffix then. sortOfPages() and isListedAsWord() don't use the table at
 * all, but look at the name itself.
 */
#include "filetypes.h"

#include <QFileInfo>
#include <QHash>
#include <QStringList>

#include <algorithm>

namespace {

using FileTypes::Sort;

QHash<QString, Sort> sortsBySuffix()
{
    const struct
    {
        Sort sort;
        QStringList suffixes;
    } families[] = {
        {FileTypes::Video,
            {"mp4", "3gp", "mpg", "mpeg", "3g2", "avi", "flv", "wmv", "h264", "m4v", "mj2", "mov", "ogg",
                "ogv", "rm", "qt", "vob", "webm"}},
        {FileTypes::Audio, {"mp3", "wav", "wma", "acc", "flac", "m4a", "oga", "aac", "opus"}},
        {FileTypes::Word, {"doc", "docx"}},
        {FileTypes::Spreadsheet, {"xls", "xlsx", "csv"}},
        {FileTypes::Code,
            {"txt", "html", "htm", "css", "js", "as", "cpp", "c", "cc", "cxx", "h", "java", "md", "matlab",
                "pascal", "pl", "php", "py", "r", "rb", "ru", "sql", "swift", "rbx", "rx", "go"}},
        {FileTypes::Slides, {"ppt", "pptx", "pptm", "pptippt"}},
        {FileTypes::OwnSlides, {"eppt"}},
        {FileTypes::Pdf, {"pdf"}},
        {FileTypes::Epub, {"epub"}},
        {FileTypes::Picture, {"jpg", "jpeg", "png", "bmp"}},
        {FileTypes::Courseware, {"edt", "edu", "eda", "edp", "edv", "edlink", "edx"}},
        {FileTypes::GoGame, {"sgf"}},
        {FileTypes::ChessGame, {"fen", "pgn"}},
        {FileTypes::OnlineDocument, {"edoc"}},
    };

    QHash<QString, Sort> sorts;
    for (const auto &family : families) {
        for (const QString &suffix : family.suffixes)
            sorts.insert(suffix, family.sort);
    }
    return sorts;
}

// The table is built by the first call, so add() also works from static initialisers in other
// files, whatever order they run in.
QHash<QString, Sort> &sorts()
{
    static QHash<QString, Sort> table = sortsBySuffix();
    return table;
}

// Without a dot lastIndexOf() gives -1, and mid(0) returns the whole name: "pdf" stays "pdf", and
// "a.tar.gz" gives "gz".
QString suffixOf(const QString &fileName)
{
    return fileName.mid(fileName.lastIndexOf(QLatin1Char('.')) + 1);
}

} // namespace

// A suffix that is already known changes its sort. The constant result lets the initialiser of a
// static variable make the call.
bool FileTypes::add(const QString &suffix, Sort sort)
{
    sorts().insert(suffix, sort);
    return true;
}

Sort FileTypes::sortOfSuffix(const QString &suffix)
{
    return sorts().value(suffix, Other);
}

Sort FileTypes::sortOf(const QString &fileName)
{
    return sortOfSuffix(suffixOf(fileName));
}

Sort FileTypes::sortOfPages(const QString &fileName)
{
    // The order decides: a name that holds both "doc" and "epub" is Word, and one with neither is
    // Pdf.
    if (fileName.contains(QLatin1String("doc")))
        return Word;
    return fileName.contains(QLatin1String("epub")) ? Epub : Pdf;
}

bool FileTypes::isListedAsWord(const QString &fileName)
{
    static const QStringList endings = {".doc", ".docx", ".word"};
    return std::any_of(endings.begin(), endings.end(),
        [&fileName](const QString &ending) { return fileName.endsWith(ending); });
}

bool FileTypes::fitsExtendedScreen(const QString &fileName)
{
    const QString suffix = QFileInfo(fileName).suffix();
    switch (sortOfSuffix(suffix)) {
    case Word:
    case Spreadsheet:
    case Slides:
    case OwnSlides:
    case Pdf:
        return true;
    default:
        // "docm" has no entry in the built-in table and therefore lands here as Other.
        return suffix == QLatin1String("docm");
    }
}

bool FileTypes::takesWindow(const QString &fileName)
{
    static const QStringList others = {"edt", "edv", "edb"};
    const QString suffix = QFileInfo(fileName).suffix();
    // The table gives edt and edv the same sort as eda and edp, so the sort can't tell them apart
    // and the suffixes are compared.
    return sortOfSuffix(suffix) != Picture && !others.contains(suffix);
}

bool FileTypes::opensInBrowser(const QString &fileName)
{
    static const QStringList pages = {"edlink", "egame", "edx"};
    return pages.contains(QFileInfo(fileName).suffix());
}

bool FileTypes::isPicture(const QString &fileName)
{
    const QString suffix = suffixOf(fileName).toLower();
    return sortOfSuffix(suffix) == Picture || suffix == QLatin1String("jpe");
}

bool FileTypes::isHtml(const QString &fileName)
{
    const QString suffix = QFileInfo(fileName).suffix().toLower();
    return suffix == QLatin1String("html") || suffix == QLatin1String("htm");
}
