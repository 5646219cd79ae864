#pragma once

#include <QString>

// Which sort of file a name stands for. Its suffix counts exactly as written, unless said otherwise: "a.PDF"
// is none that is known here. A name without a dot is a suffix itself.
namespace FileTypes {

enum Sort {
    Other,
    Video,
    Audio,
    Word,
    Spreadsheet,
    Code, // and plain text
    Slides,
    OwnSlides, // made in the classroom's own editor
    Pdf,
    Epub,
    Picture,
    Courseware, // in one of the client's own formats
    GoGame,
    ChessGame,
    OnlineDocument,
};

// For new kinds, while the libraries load: their files are listed, and fit an extended screen, as this sort.
bool add(const QString &suffix, Sort sort);

Sort sortOf(const QString &fileName);
Sort sortOfSuffix(const QString &suffix);

// Word, Epub or Pdf, of a file that is shown as pages: by what its name holds anywhere.
Sort sortOfPages(const QString &fileName);
// Under which sort an extended screen lists it.
bool isListedAsWord(const QString &fileName);
bool fitsExtendedScreen(const QString &fileName);
// Boards and pictures open on the classroom's own board, edt and edv files with the client: none takes a
// window.
bool takesWindow(const QString &fileName);
bool opensInBrowser(const QString &fileName); // of which a class has one
// In capitals too:
bool isPicture(const QString &fileName); // also "jpe", which no list of the class knows
bool isHtml(const QString &fileName);

} // namespace FileTypes
