#pragma once

#include "browserengine.h"

// What pages ask the user: by a message, a question or a line of text, and for files.
namespace PageBox {

// True: accepted. The page's widget may be gone afterwards.
bool show(BrowserEngineClient::Box box, QWidget *page, int theme, const QString &text, QString *input);

// Those that are open over the page.
void paintInto(QImage &picture, const QWidget *page);

// As well. Empty: none.
QStringList chooseFiles(BrowserEngineClient::Files files, QWidget *page);

} // namespace PageBox
