#pragma once

#include "browserengine.h"

// The boxes that pages open: a message, a question or a line of text.
namespace PageBox {

// True: accepted. The page's widget may be gone afterwards.
bool show(BrowserEngineClient::Box box, QWidget *page, int theme, const QString &text, QString *input);

} // namespace PageBox
