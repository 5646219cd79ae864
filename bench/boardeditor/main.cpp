// How quickly a new board can be drawn on, against a bare window with the same widgets and style sheets, and
// whether the pointer's way over the tools holds up a frame.
// Run it in a release build: scripts/with-display build/release/bin/bench_boardeditor

#include <EdbEditorPreview/edbeditorpreview.h>
#include <hostresources.h>
#include <support/twomembers.h>

#include <QApplication>
#include <QGraphicsView>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTest>
#include <QToolButton>

#include <cstdio>
#include <memory>

namespace {

constexpr int Openings = 15;

std::unique_ptr<QWidget> newEditor()
{
    return std::make_unique<EdbEditorPreview>(FileKey(FileKey::CloudFile, 0, 1, 1), nullptr);
}

// The text is copied because it counts in the painting; icons are not. A class that is neither
// named here nor derived from one that is becomes a plain QWidget.
QWidget *bareWidget(const QWidget *model, QWidget *parent)
{
    if (const auto *button = qobject_cast<const QPushButton *>(model))
        return new QPushButton(button->text(), parent);
    if (const auto *label = qobject_cast<const QLabel *>(model))
        return new QLabel(label->text(), parent);
    if (const auto *field = qobject_cast<const QLineEdit *>(model))
        return new QLineEdit(field->text(), parent);
    if (model->inherits("QToolButton"))
        return new QToolButton(parent);
    if (model->inherits("QGraphicsView"))
        return new QGraphicsView(parent);
    return new QWidget(parent);
}

// Copies the tree of widgets by calling itself for the direct children. The name is set before the
// style sheet, so rules for #name match from the start.
void copyInto(const QWidget *model, QWidget *copy)
{
    copy->setObjectName(model->objectName());
    copy->setStyleSheet(model->styleSheet());
    copy->setGeometry(model->geometry());
    // A graphics view makes its viewport and scroll bars itself; copying the model's would put
    // them there twice.
    if (model->inherits("QGraphicsView"))
        return;
    for (const QWidget *child : model->findChildren<QWidget *>(QString(), Qt::FindDirectChildrenOnly)) {
        if (child->isWindow())
            continue;
        QWidget *childCopy = bareWidget(child, copy);
        copyInto(child, childCopy);
        // isHidden() tells what was hidden by itself, even while a parent isn't shown, unlike
        // isVisible().
        childCopy->setVisible(!child->isHidden());
    }
}

template <class Make>
double opening(Make make)
{
    // Kept outside the timed work, so the last window is destroyed after the clock has stopped.
    std::unique_ptr<QWidget> window;
    return milliseconds([&] {
        window = make();
        window->show();
        if (!QTest::qWaitForWindowExposed(window.get()))
            qFatal("The window doesn't show");
        window->repaint();
    });
}

// The longest that the pointer waits at one of the tools, until its popup has been painted.
double longestHover(QWidget *editor)
{
    double longest = 0;
    const QWidget *strip = editor->findChild<QWidget *>(QStringLiteral("PainterToolWidget"));
    for (int round = 0; round < 5; ++round) {
        for (QAbstractButton *tool : strip->findChildren<QAbstractButton *>()) {
            QEvent enter(QEvent::Enter);
            // Enter is delivered at once, and then what has been posted in answer, such as layouts
            // and paint requests. The pause of 20 ms afterwards isn't timed. One slow tool in one
            // of the five rounds is enough to set the result.
            longest = std::max(longest, milliseconds([&] {
                QCoreApplication::sendEvent(tool, &enter);
                QCoreApplication::sendPostedEvents();
            }));
            QTest::qWait(20);
        }
    }
    return longest;
}

} // namespace

int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    QApplication::setQuitOnLastWindowClosed(false);
    installHostTexts();

    const std::unique_ptr<QWidget> model = newEditor();
    model->show();
    // Gives the model time to lay itself out, as copyInto() takes its geometry and visibility.
    QTest::qWait(300);

    std::vector<double> ours;
    std::vector<double> bare;
    for (int i = 0; i < Openings; ++i) {
        // The editor and the bare window take turns, so both meet the same conditions.
        ours.push_back(opening(newEditor));
        bare.push_back(opening([&model] {
            auto window = std::make_unique<QWidget>();
            window->setAttribute(Qt::WA_TranslucentBackground);
            copyInto(model.get(), window.get());
            return window;
        }));
    }
    const bool isQuick = compare("new board", median(ours), median(bare));
    // The popups come first in this condition, so they are measured even if the opening was too
    // slow.
    return atMost("a tool's popup", longestHover(model.get()), Frame) && isQuick ? 0 : 1;
}
