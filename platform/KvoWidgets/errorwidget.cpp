/*
 * Puts a centred error text under a picture, with a reload button if wanted, and paces automatic
 * retries. The public hint setters all go through setError(), which cancels a pending retry, so
 * the latest call decides what happens next. A click on the button and the end of the retry pause
 * both lead to signalReloadClicked(). Loading is up to the listener, which reports another failure
 * by calling a setter again.
 */
#include "errorwidget.h"

#include <QEvent>
#include <QIcon>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

static constexpr int FirstPauseMs = 2000;
static constexpr int LongestPauseMs = 30000;

static constexpr char darkStyle[] = "ErrorWidget { background: #1D1F24; } QLabel { color: #B9BDC7; }"
                                    "QPushButton { color: white; background: #3F7CFF; border-radius: 4px; }"
                                    "QPushButton:hover { background: #5A8FFF; }";
static constexpr char lightStyle[] = "ErrorWidget { background: #FAFAFA; } QLabel { color: #555A66; }"
                                     "QPushButton { color: white; background: #2F6BEF; border-radius: 4px; }"
                                     "QPushButton:hover { background: #4A80F5; }";

ErrorWidget::ErrorWidget(QWidget *parent)
    : QWidget(parent)
    , m_picture(new QLabel)
    , m_hint(new QLabel)
    , m_reload(new QPushButton(qtTrId("ID_errorwidget_Reload")))
{
    // Without this a QWidget subclass doesn't paint the background its style sheet gives it.
    setAttribute(Qt::WA_StyledBackground);
    m_picture->setPixmap(QIcon(":/widgets/images/failed.svg").pixmap(72, 72));
    m_hint->setTextFormat(Qt::PlainText);
    m_hint->setAlignment(Qt::AlignCenter);
    m_hint->setWordWrap(true);
    m_reload->setFixedSize(96, 32);
    m_reload->setFocusPolicy(Qt::NoFocus);
    m_reload->hide();

    auto *box = new QVBoxLayout(this);
    box->setSpacing(16);
    box->addStretch();
    box->addWidget(m_picture, 0, Qt::AlignHCenter);
    box->addWidget(m_hint);
    box->addWidget(m_reload, 0, Qt::AlignHCenter);
    box->addStretch();

    connect(m_reload, &QPushButton::clicked, this, &ErrorWidget::signalReloadClicked);
    m_nextTry.setSingleShot(true);
    connect(&m_nextTry, &QTimer::timeout, this, [this] {
        // isHidden() looks at this widget's own state, so a hidden parent doesn't end the retries.
        if (isHidden())
            return; // it has been loaded in another way
        // Grown before the signal, because a listener that fails at once restarts the timer during
        // the emit. The pauses run 2, 4, 8, 16, then 30 s.
        m_pauseMs = qMin(2 * m_pauseMs, LongestPauseMs);
        emit signalReloadClicked();
    });
    setTheme(0);
}

void ErrorWidget::setErrorHint(const QString &text)
{
    setError(text, false);
}

void ErrorWidget::setErrorHintWithReload(const QString &text)
{
    setError(text, true);
}

void ErrorWidget::setErrorHintWithAutoReload(const QString &text)
{
    setError(text, true);
    // A default QDeadlineTimer has expired, so the first failure starts at 2 s. Later failures
    // keep the grown pause if they come within 60 s of the last: even after a pause of 30 s, a
    // reload has 30 s left to fail in.
    if (m_sameTrouble.hasExpired())
        m_pauseMs = FirstPauseMs;
    m_sameTrouble.setRemainingTime(2 * LongestPauseMs);
    m_nextTry.start(m_pauseMs);
}

void ErrorWidget::setError(const QString &text, bool canReload)
{
    m_hint->setText(text);
    // Remembered so that changeEvent() can bring the button back when the widget is enabled again.
    m_canReload = canReload;
    m_nextTry.stop();
    m_reload->setVisible(canReload && isEnabled());
}

void ErrorWidget::changeEvent(QEvent *event)
{
    if (event->type() == QEvent::EnabledChange)
        m_reload->setVisible(m_canReload && isEnabled());
    QWidget::changeEvent(event);
}

// What it says is worth more than the picture.
void ErrorWidget::resizeEvent(QResizeEvent *event)
{
    constexpr int LeastHeightWithPicture = 180;
    m_picture->setVisible(height() >= LeastHeightWithPicture);
    QWidget::resizeEvent(event);
}

void ErrorWidget::setTheme(int theme)
{
    ensurePolished(); // else Qt keeps the colours of the sheet before
    setStyleSheet(theme == 0 ? darkStyle : lightStyle);
}
