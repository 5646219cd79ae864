#pragma once

#include <QString>

// The scripts that a view brings into the page of a deck.
namespace InjectedScripts {

// The player of a kind below 11. The client's resources hold it enciphered; the key is the setting
// "Slides/PlayerKey". Empty when either is missing.
QString loadPlayerResource(int kind);

// The page's half of the web channel, from the file beside the program. Empty when it can't be read.
QString webChannelScript();

// Gives the page its "myHtmlPpt". reportsDocument: the page then tells that its document is there.
QString binding(bool reportsDocument);

} // namespace InjectedScripts
