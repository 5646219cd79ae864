#include "earlykeys.h"

#include <BrowserControl/qcefwebview.h>
#include <KvoUtils/textwithkeys.h>

#include <QApplication>
#include <QKeyEvent>

// Commands are for what is there already, and Escape leaves it.
static bool writes(const QKeyEvent &key)
{
    return key.key() != Qt::Key_Escape
        && !(key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier));
}

// The browser's own widgets come and go while it loads.
EarlyKeys::EarlyKeys(QCefWebView *view)
    : QObject(view)
    , m_view(view)
{
    qApp->installEventFilter(this);
    setKeepsLetters(view, true);
}

bool EarlyKeys::eventFilter(QObject *watched, QEvent *event)
{
    const bool isKey = event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease;
    if ((!isKey && event->type() != QEvent::InputMethod) || !watched->isWidgetType()
        || !m_view->isAncestorOf(static_cast<QWidget *>(watched)))
        return false;

    if (isKey) {
        const auto &key = *static_cast<QKeyEvent *>(event);
        if (!writes(key))
            return false;
        m_keys.push_back(std::make_unique<QKeyEvent>(key));
    } else {
        auto text = std::make_unique<QInputMethodEvent>();
        text->setCommitString(static_cast<QInputMethodEvent *>(event)->commitString());
        m_keys.push_back(std::move(text));
    }
    event->accept();
    return true;
}

void EarlyKeys::passOn()
{
    qApp->removeEventFilter(this);
    setKeepsLetters(m_view, false);
    for (const auto &key : m_keys) {
        if (m_view->isEnabled()) // else he has lost the right to write meanwhile
            QCoreApplication::sendEvent(m_view->renderPage(), key.get());
    }
    m_keys.clear();
    deleteLater();
}
