#pragma once

#include <QString>

class DocumentWebview;
class QWidget;

// The window of a document closes: its page lives on in the client until the service has the last words. The
// user reads when that takes long.
void keepDocument(DocumentWebview *page, QWidget *window, QWidget *client, const QString &name);
