/*
 * Runs a spinner and a single-shot timer side by side, so that whichever comes first, stop() or
 * the time limit, ends both.
 */
#include "timedspinner.h"

#include <KvoBasicWidgets/loadingspinnerwidget.h>

TimedSpinner::TimedSpinner(QWidget *window, int limitMs)
    : QObject(window)
    , m_spinner(new LoadingSpinnerWidget(window, true, true))
{
    m_spinner->setInnerRadius(4);
    m_spinner->setLineLength(15);
    m_spinner->setLineWidth(6);
    m_spinner->setBorderRaius(4.0);
    m_spinner->setOpacity(0.5);
    m_limit.setSingleShot(true);
    m_limit.setInterval(limitMs);
    connect(&m_limit, &QTimer::timeout, this, [this] {
        // The spinner is taken down before the signal goes out, so a slot may call start() again
        // at once.
        stop();
        emit timedOut();
    });
}

void TimedSpinner::start(const QString &text)
{
    m_spinner->setText(text, true);
    m_spinner->start();
    m_limit.start();
}

void TimedSpinner::stop()
{
    m_limit.stop();
    m_spinner->stop();
}
