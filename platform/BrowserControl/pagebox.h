#pragma once

#include "browserengine.h"

#include <functional>

// What pages ask the user: by a message, a question or a line of text, and for files.
namespace PageBox {

// True: accepted. The page's widget may be gone afterwards. changed: the box looks different, or lies
// elsewhere.
bool show(BrowserEngineClient::Box box, QWidget *page, int theme, const QString &text, QString *input,
    const std::function<void()> &changed);

// Those that are open over the page.
void paintInto(QImage &picture, const QWidget *page);

// As well. Empty: none.
QStringList chooseFiles(BrowserEngineClient::Files files, QWidget *page);

} // namespace PageBox
