// The screen of a computer that is operated from afar: says on its output what is done there.

#include <QApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QScreen>
#include <QWidget>

#include <cstdio>

namespace {

class RemoteScreen final : public QWidget
{
public:
    RemoteScreen()
    {
        // The window needs no window manager to be placed. As it covers the whole screen, its
        // coordinates are those of the screen.
        setWindowFlag(Qt::BypassWindowManagerHint);
        setGeometry(QGuiApplication::primaryScreen()->geometry());
    }

protected:
    void paintEvent(QPaintEvent *) override
    {
        const QSize half = size() / 2;
        QPainter painter(this);
        painter.fillRect(QRect(QPoint(0, 0), half), Qt::red);
        painter.fillRect(QRect(QPoint(half.width(), 0), half), Qt::green);
        painter.fillRect(QRect(QPoint(0, half.height()), half), Qt::blue);
        // On a screen of 800 by 600 this quarter begins at 400,300.
        painter.fillRect(QRect(QPoint(half.width(), half.height()), half), m_fourth);
    }

    void mousePressEvent(QMouseEvent *event) override
    {
        say(QStringLiteral("press %1 at %2,%3").arg(event->button()).arg(event->x()).arg(event->y()));
        m_fourth = m_fourth == Qt::white ? Qt::black : Qt::white;
        update();
    }
    // Qt reports the second of two quick presses as a double click; here it counts as a press like
    // the first.
    void mouseDoubleClickEvent(QMouseEvent *event) override { mousePressEvent(event); }

    void mouseReleaseEvent(QMouseEvent *event) override
    {
        say(QStringLiteral("release %1 at %2,%3").arg(event->button()).arg(event->x()).arg(event->y()));
    }

    void wheelEvent(QWheelEvent *event) override
    {
        say(QStringLiteral("wheel %1").arg(event->angleDelta().y()));
    }

    void keyPressEvent(QKeyEvent *event) override
    {
        // Shift, Ctrl, Alt and the lock keys say nothing by themselves, so Ctrl+C gives one line
        // and not two.
        if (event->key() >= Qt::Key_Shift && event->key() <= Qt::Key_ScrollLock)
            return;
        const QString text = event->text();
        // The text of Ctrl+C or Tab is a control character, so these are named by their key
        // sequence, while a shifted b is said as B.
        const bool isText = !text.isEmpty() && text.at(0).isPrint();
        say(QStringLiteral("key ")
            + (isText ? text : QKeySequence(event->key() | int(event->modifiers())).toString()));
    }
    // Qt would use Tab to move the focus. Refused here, it reaches keyPressEvent.
    bool focusNextPrevChild(bool) override { return false; }

private:
    static void say(const QString &text)
    {
        std::puts(text.toUtf8().constData());
        // Output into a pipe is held back until its buffer is full, so each line is flushed for
        // the reader that waits.
        std::fflush(stdout);
    }

    QColor m_fourth = Qt::white;
};

} // namespace

int main(int argc, char *argv[])
{
    QApplication app(argc, argv);
    RemoteScreen screen;
    screen.show();
    screen.activateWindow();
    // The parent waits for this word, so it comes after the window is shown.
    std::puts("up");
    std::fflush(stdout);
    return app.exec();
}
