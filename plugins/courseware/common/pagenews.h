#pragma once

#include <BrowserControl/qcefwebpage.h>

#include <memory>

// Pages are told of other members by script, which takes a moment. What a page reports until it has heard of
// them was meant for the time before: the class has gone on, and so does this page.
class PageNews final
{
public:
    explicit PageNews(QCefWebPage *page)
        : m_page(page)
    {
        // What a page hasn't heard is gone with it, whether its scripts still answer or not.
        QObject::connect(page, &QCefWebPage::loadStarted, page, [state = m_state] {
            state->unheard = 0;
            ++state->document;
        });
    }

    // Right after the script that tells the page; or right before it, when the page may answer at once.
    void sent()
    {
        ++m_state->unheard;
        m_page->runJavaScript(
            QStringLiteral("0"), [state = m_state, document = m_state->document](const QVariant &) {
                if (document == state->document)
                    --state->unheard;
            });
    }
    bool areUnheard() const { return m_state->unheard > 0; }

private:
    struct State
    {
        int unheard = 0;
        int document = 0;
    };

    QCefWebPage *const m_page;
    const std::shared_ptr<State> m_state = std::make_shared<State>();
};
