#pragma once

#include <QObject>
#include <QPointer>

class QWidget;

// While it lives, widgets may get other parents and hide for a moment: the text that the user is writing
// doesn't notice, and goes on.
class KeptFocus final : public QObject
{
    Q_OBJECT

public:
    explicit KeptFocus(const QWidget *window);
    ~KeptFocus() override;

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QPointer<QWidget> m_text; // null: he writes none
};
