/*
 * Turns the page's calls into signals and calls of the view. Most are queued, so the page's call
 * returns before the view acts; settings() has to answer directly, and states and steps are
 * emitted directly too.
 */
#include "texteditorbridge.h"

#include "textwebview.h"

TextEditorBridge::TextEditorBridge(TextWebView *view)
    : QObject(view)
    , m_view(view)
{ }

template <typename Action>
void TextEditorBridge::later(Action action)
{
    // With the view as context, Qt drops the action if the view is destroyed first. Actions run
    // after the slot has returned, so they must capture their arguments by value.
    QMetaObject::invokeMethod(m_view, action, Qt::QueuedConnection);
}

QJsonObject TextEditorBridge::settings() const
{
    return m_view->settings();
}

void TextEditorBridge::ready()
{
    later([view = m_view] { view->onReady(); });
}

void TextEditorBridge::textOpened()
{
    later([view = m_view] { emit view->textOpened(); });
}

void TextEditorBridge::languagesKnown(const QJsonArray &languages)
{
    TextWebView::Languages known;
    for (const QJsonValue &language : languages)
        known.append({language[0].toString(), language[1].toString()});
    later([view = m_view, known] { emit view->signalInitLanguageList(known); });
}

void TextEditorBridge::languageChanged(const QString &name)
{
    later([view = m_view, name] {
        // Set before the signal, so that currentLanguage() already gives the new name to whoever
        // hears it.
        view->m_language = name;
        emit view->langChangeNotify(name);
    });
}

void TextEditorBridge::syncChanged(bool on)
{
    later([view = m_view, on] { emit view->syncChangeNotify(on); });
}

void TextEditorBridge::fixedChanged(bool isFixed)
{
    later([view = m_view, isFixed] { emit view->fixedChanged(isFixed); });
}

// At once: who types waits for nothing else.
void TextEditorBridge::sendState(const QString &state)
{
    emit m_view->sendPalette(state, false);
}

void TextEditorBridge::sendStep(const QString &step, bool sendBack)
{
    emit m_view->sendAntMove(step, sendBack);
}

void TextEditorBridge::stateMissing()
{
    later([view = m_view] { emit view->stateMissing(); });
}
