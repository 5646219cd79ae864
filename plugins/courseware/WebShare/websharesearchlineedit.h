#pragma once

#include <QLineEdit>
#include <QTimer>

#include <optional>

class QPushButton;

// An address line: a press selects all of it, and in it stand a button that clears it and a star for the
// bookmark of the page.
class WebShareSearchLineEdit : public QLineEdit
{
    Q_OBJECT

public:
    explicit WebShareSearchLineEdit(QWidget *parent);

    QPushButton *toolButton() const { return m_toolButton; } // clears
    QPushButton *markButton() const { return m_markButton; }
    void showAddress(const QString &address); // of the page; who is writing another one goes on first

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;

private:
    QPushButton *addButton(const char *name);

    QPushButton *m_toolButton;
    QPushButton *m_markButton;
    QTimer m_selection;
    bool m_hasJustGotFocus = false;
    bool m_isWriting = false;
    std::optional<QString> m_nextAddress; // to be shown when he has given up
};
