#pragma once

#include <EdbEditorPreview/edbeditorpreview.h>
#include <KvoBasicWidgets/kvomessagebox.h>
#include <KvoPainter/kvoxpainter.h>

#include <QApplication>
#include <QPushButton>
#include <QTest>
#include <QTimer>

#include <memory>

// Works with a board editor.
class BoardUser final
{
public:
    explicit BoardUser(EdbEditorPreview *editor)
        : m_editor(editor)
    { }
    ~BoardUser() { delete m_editor; }

    EdbEditorPreview *editor() const { return m_editor; }
    KvoXPainter *board() const { return m_editor->findChild<KvoXPainter *>(); }
    template <class Widget = QWidget>
    Widget *find(const char *name) const
    {
        return m_editor->findChild<Widget *>(QLatin1String(name));
    }
    bool isOpen() const { return m_editor && m_editor->isVisible(); }
    bool isEditing() const { return find("PainterToolWidget")->isVisible(); }
    void press(const char *button) { QTest::mouseClick(find(button), Qt::LeftButton); }

    void draw(int y = 200)
    {
        QWidget *page = board()->viewport();
        QTest::mousePress(page, Qt::LeftButton, {}, {200, y});
        QTest::mouseMove(page, {300, y + 40});
        QTest::mouseMove(page, {400, y});
        QTest::mouseRelease(page, Qt::LeftButton, {}, {400, y});
    }

    // Whatever is asked next, by pressing that button: none dismisses the box.
    void answer(QMessageBox::StandardButton button)
    {
        m_asker = std::make_unique<QTimer>();
        QObject::connect(m_asker.get(), &QTimer::timeout, m_asker.get(), [this, button] {
            auto *box = qobject_cast<KvoMessageBox *>(QApplication::activeModalWidget());
            if (!box)
                return;
            m_asker->stop();
            m_question = box->windowTitle();
            if (button == QMessageBox::NoButton)
                box->reject();
            else
                box->button(button)->click();
        });
        m_question.clear();
        m_asker->start(10);
    }
    QString question() const { return m_question; } // the title of what was answered

private:
    const QPointer<EdbEditorPreview> m_editor;
    std::unique_ptr<QTimer> m_asker;
    QString m_question;
};
