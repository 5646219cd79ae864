/*
 * Turns the loss of keyboard focus into a signal, sent after QLineEdit has handled the event.
 */
#pragma once

#include <QLineEdit>

// The name of a file.
class KvoFileLineEdit final : public QLineEdit
{
    Q_OBJECT

public:
    using QLineEdit::QLineEdit;

signals:
    void focusOut();

protected:
    void focusOutEvent(QFocusEvent *event) override
    {
        QLineEdit::focusOutEvent(event);
        emit focusOut();
    }
};
