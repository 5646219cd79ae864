/*
 * Parks pages that have lost their window in a table by file id, until a new window takes its page
 * or the model connects again or is destroyed, which deletes a page that still waits.
 */
#include "lostpages.h"

#include "studyactivitywidget.h"

#include <LinkEngine/model.h>

#include <QHash>

namespace {

QHash<QString, QPointer<StudyActivityWidget>> &pages()
{
    static QHash<QString, QPointer<StudyActivityWidget>> table;
    return table;
}

} // namespace

void LostPages::keep(const QString &fileId, StudyActivityWidget *page)
{
    page->setParent(nullptr);
    pages().insert(fileId, page);
    const QPointer<Model> model = Model::getInstance();
    if (!model) {
        page->deleteLater();
        return;
    }
    // A page that a window has taken is no longer in the table, so the connections that still hang
    // on it do nothing.
    const auto drop = [fileId, page = QPointer<StudyActivityWidget>(page)] {
        if (page && pages().value(fileId) == page)
            pages().take(fileId)->deleteLater();
    };
    QObject::connect(model, &QObject::destroyed, page, drop);
    QObject::connect(model, &Model::connectionChanged, page, [drop](bool isConnected) {
        if (isConnected)
            drop();
    });
}

StudyActivityWidget *LostPages::take(const QString &fileId)
{
    return pages().take(fileId);
}
