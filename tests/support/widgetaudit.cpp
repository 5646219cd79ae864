/*
 * Walks through a widget and all its descendants and notes three kinds of fault: texts that begin
 * with "ID_", visible buttons with nothing to see on them, and texts larger than their widget.
 * Texts come from string properties, tabs, the rows of lists and the widget's actions. A button's
 * picture is judged by drawing it and comparing pixels. Faults are returned with the widget's path
 * and written as warnings, too.
 */
#include "widgetaudit.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QAction>
#include <QCheckBox>
#include <QComboBox>
#include <QCoreApplication>
#include <QDebug>
#include <QLabel>
#include <QMetaProperty>
#include <QRadioButton>
#include <QTabBar>
#include <QToolButton>

namespace {

// Goes up from the object and puts each parent in front, as in "/QWidget/QToolButton#close".
QString pathOf(const QObject *object)
{
    QString path;
    for (; object; object = object->parent()) {
        const QString name = object->objectName();
        path.prepend(QLatin1Char('/') + QLatin1String(object->metaObject()->className())
            + (name.isEmpty() ? name : QLatin1Char('#') + name));
    }
    return path;
}

QStringList texts(const QObject *object)
{
    QStringList texts;
    const QMetaObject *meta = object->metaObject();
    for (int i = 0; i < meta->propertyCount(); ++i) {
        const QMetaProperty property = meta->property(i);
        // Every string property counts, shown or not, such as tool tips and titles. An object name
        // is for programmers and may be an id.
        if (property.type() == QVariant::String && qstrcmp(property.name(), "objectName") != 0)
            texts.append(property.read(object).toString());
    }
    if (const auto *tabs = qobject_cast<const QTabBar *>(object)) {
        for (int i = 0; i < tabs->count(); ++i)
            texts << tabs->tabText(i) << tabs->tabToolTip(i);
    }
    const auto *box = qobject_cast<const QComboBox *>(object);
    const auto *view = qobject_cast<const QAbstractItemView *>(object);
    // Entries of a box or view aren't properties. Only the first column of the top level is read.
    if (const QAbstractItemModel *model = box ? box->model() : view ? view->model() : nullptr) {
        for (int row = 0; row < model->rowCount(); ++row)
            texts.append(model->index(row, 0).data().toString());
    }
    return texts;
}

QString shownText(const QAbstractButton *button)
{
    const auto *tool = qobject_cast<const QToolButton *>(button);
    // A tool button that shows only its icon still has a text, which nobody sees.
    return tool && tool->toolButtonStyle() == Qt::ToolButtonIconOnly ? QString() : button->text();
}

bool showsNothing(QAbstractButton *button)
{
    if (!button->isVisible() || !shownText(button).isEmpty() || button->width() < 4 || button->height() < 4)
        return false;
    if (qobject_cast<QCheckBox *>(button) || qobject_cast<QRadioButton *>(button))
        return false; // these draw their mark beside the middle

    QImage image(button->size(), QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    // Without the window's background, what the button doesn't paint stays transparent. Children
    // are drawn, as a picture may be a label on the button.
    button->render(&image, QPoint(), QRegion(), QWidget::DrawChildren);

    // A frame or a plain surface is no picture: the middle has to have more than one colour.
    const QRect middle = image.rect().adjusted(
        image.width() / 5, image.height() / 5, -image.width() / 5, -image.height() / 5);
    // The outer fifths are left out: of 40 by 30 pixels the 24 by 18 in the middle are compared.
    const QRgb first = image.pixel(middle.topLeft());
    for (int y = middle.top(); y <= middle.bottom(); ++y) {
        for (int x = middle.left(); x <= middle.right(); ++x) {
            if (image.pixel(x, y) != first)
                return false;
        }
    }
    return true;
}

bool isCutOff(const QWidget *widget)
{
    if (!widget->isVisible())
        return false;
    if (const auto *button = qobject_cast<const QAbstractButton *>(widget)) {
        // Measured without the "&" of a shortcut. A button without visible text has width 0 and
        // passes.
        const int textWidth = button->fontMetrics().size(Qt::TextShowMnemonic, shownText(button)).width();
        return textWidth > button->width();
    }
    const auto *label = qobject_cast<const QLabel *>(widget);
    if (!label || label->text().isEmpty() || label->inherits("ElidedLabel"))
        return false;
    // A wrapped text runs out of height, a single line out of width.
    if (label->wordWrap())
        return label->heightForWidth(label->width()) > label->height();
    return label->sizeHint().width() > label->width();
}

} // namespace

QStringList WidgetAudit::faults(QWidget *root)
{
    // A text that has just changed gets its room first.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
    QStringList faults;
    QList<QWidget *> widgets = root->findChildren<QWidget *>();
    // findChildren() leaves out the widget itself.
    widgets.prepend(root);
    for (QWidget *widget : qAsConst(widgets)) {
        QStringList shown = texts(widget);
        // Menu entries and the like are actions, not child widgets. Their faults bear the widget's
        // path.
        for (const QAction *action : widget->actions())
            shown += texts(action);
        for (const QString &text : qAsConst(shown)) {
            if (text.startsWith(QLatin1String("ID_")))
                faults.append(QStringLiteral("%1 shows the id %2").arg(pathOf(widget), text));
        }
        auto *button = qobject_cast<QAbstractButton *>(widget);
        if (button && showsNothing(button))
            faults.append(QStringLiteral("%1 has neither picture nor text").arg(pathOf(widget)));
        if (isCutOff(widget))
            faults.append(QStringLiteral("%1 is too small for its text").arg(pathOf(widget)));
    }
    for (const QString &fault : qAsConst(faults))
        qWarning().noquote() << fault; // lists that differ are only counted
    return faults;
}
