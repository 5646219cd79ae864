#include "lostpages.h"

#include <LinkEngine/model.h>

#include <QHash>
#include <QPointer>

namespace {

QHash<QString, QPointer<QWidget>> &pages()
{
    static QHash<QString, QPointer<QWidget>> table;
    return table;
}

} // namespace

void LostPages::keep(const QString &fileId, QWidget *page)
{
    page->setParent(nullptr);
    pages().insert(fileId, page);
    const QPointer<Model> model = Model::getInstance();
    if (!model) {
        page->deleteLater();
        return;
    }
    const auto drop = [fileId, page = QPointer<QWidget>(page)] {
        if (page && pages().value(fileId) == page)
            pages().take(fileId)->deleteLater();
    };
    QObject::connect(model, &QObject::destroyed, page, drop);
    QObject::connect(model, &Model::connectionChanged, page, [drop](bool isConnected) {
        if (isConnected)
            drop();
    });
}

QWidget *LostPages::take(const QString &fileId, const QMetaObject &type)
{
    return type.cast(pages().value(fileId)) ? pages().take(fileId).data() : nullptr;
}
