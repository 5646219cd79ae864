#include "keepdocument.h"

#include "common/textid.h"
#include "common/unsavedwork.h"

#include <KvoWidgets/documentwebview.h>

void keepDocument(DocumentWebview *page, QWidget *window, QWidget *client, const QString &name)
{
    page->disconnect(window);
    page->outliveWindow(client);
    QObject::connect(page, &DocumentWebview::signalStillUnsent, client, [client, name](bool isKept) {
        UnsavedWork::tell(client, trId(isKept ? "ID_UnsavedWork_Kept" : "ID_UnsavedWork_Waits").arg(name));
    });
}
