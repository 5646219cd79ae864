/*
 * Plays the person in front of a board editor: clicks its buttons by object name, draws on its
 * page and answers the message boxes it shows. A modal box keeps the calling test waiting inside
 * its own event loop, so answers are queued with answer() before the step that asks. A repeating
 * timer, served by that same loop, then finds the open box, notes its text and gives the next
 * answer.
 */
#pragma once

#include <EdbEditorPreview/edbeditorpreview.h>
#include <KvoBasicWidgets/kvomessagebox.h>
#include <KvoPainter/kvoxpainter.h>

#include <QApplication>
#include <QLabel>
#include <QPushButton>
#include <QTest>
#include <QTimer>

// Works with a board editor.
class BoardUser final
{
public:
    explicit BoardUser(EdbEditorPreview *editor)
        : m_editor(editor)
    {
        m_asker.callOnTimeout([this] { answerBox(); });
    }
    // The editor belongs to this object, but may delete itself earlier; the QPointer is null by
    // then and the delete does nothing.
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
    void press(const char *button) const { QTest::mouseClick(find(button), Qt::LeftButton); }

    void draw(int y = 200) const
    {
        QWidget *page = board()->viewport();
        QTest::mousePress(page, Qt::LeftButton, {}, {200, y});
        QTest::mouseMove(page, {300, y + 40});
        QTest::mouseMove(page, {400, y});
        QTest::mouseRelease(page, Qt::LeftButton, {}, {400, y});
    }

    // What is asked next, one button a box: none dismisses it.
    void answer(const QVector<QMessageBox::StandardButton> &buttons)
    {
        m_answers = buttons;
        m_questions.clear();
        m_asker.start(10);
    }
    QStringList questions() const { return m_questions; } // that were answered

private:
    void answerBox()
    {
        // Ticks that find no KvoMessageBox, or no answer left, do nothing, and the timer runs on.
        auto *box = qobject_cast<KvoMessageBox *>(QApplication::activeModalWidget());
        if (!box || m_answers.isEmpty())
            return;
        m_questions += box->findChildren<QLabel *>().last()->text();
        const QMessageBox::StandardButton answer = m_answers.takeFirst();
        if (answer == QMessageBox::NoButton)
            box->reject();
        else
            box->button(answer)->click();
    }

    const QPointer<EdbEditorPreview> m_editor;
    QTimer m_asker;
    QVector<QMessageBox::StandardButton> m_answers;
    QStringList m_questions;
};
