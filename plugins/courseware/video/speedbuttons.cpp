/*
 * Reads the speeds from the buttons' own texts and compares them with the current one, both for
 * clicks and for setSpeed().
 */
#include "speedbuttons.h"

#include <QAbstractButton>
#include <QButtonGroup>
#include <QRegularExpression>

namespace {

// Also of "1.5×".
float speedOf(const QAbstractButton *button)
{
    static const QRegularExpression notInNumbers(QStringLiteral("[^0-9.]"));
    return button->text().remove(notInNumbers).toFloat();
}

} // namespace

SpeedButtons::SpeedButtons(QButtonGroup *buttons)
    : QObject(buttons)
    , m_buttons(buttons)
{
    setSpeed(m_speed);
    connect(buttons, qOverload<QAbstractButton *>(&QButtonGroup::buttonClicked), this,
        &SpeedButtons::btntriggered);
}

void SpeedButtons::btntriggered(const QAbstractButton *button)
{
    if (speedOf(button) == m_speed)
        return;
    m_speed = speedOf(button);
    emit chosen(m_speed);
}

void SpeedButtons::setSpeed(float speed)
{
    // Kept even if no button has it: after setSpeed(3) without such a button, a click on the one
    // still pressed counts as a change.
    m_speed = speed;
    for (QAbstractButton *button : m_buttons->buttons()) {
        if (speedOf(button) == speed)
            button->setChecked(true);
    }
}
