#pragma once

class OnlineDocument;
class QString;

// Where the text of a document lies as a file: for whoever has the address, which nobody can guess, until
// there are many newer ones.
QString addressOfText(const OnlineDocument &document);
