#include "lostpages.h"

#include <LinkEngine/model.h>

#include <QHash>
#include <QPointer>
#include <QTimer>

namespace {

QHash<QString, QPointer<QWidget>> &pages()
{
    static QHash<QString, QPointer<QWidget>> table;
    return table;
}

QPointer<QWidget> &lostFocus()
{
    static QPointer<QWidget> focused;
    return focused;
}

// The page has no place in its new window yet.
void focusSoon(QWidget *focused)
{
    QTimer::singleShot(0, focused, [focused] { focused->setFocus(); });
}

} // namespace

void LostPages::rememberFocus(QWidget *focused)
{
    lostFocus() = focused;
}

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
    if (!type.cast(pages().value(fileId)))
        return nullptr;
    QWidget *page = pages().take(fileId);
    if (page->isAncestorOf(lostFocus()))
        focusSoon(lostFocus());
    return page;
}
