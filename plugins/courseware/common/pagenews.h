#pragma once

#include <BrowserControl/qcefwebpage.h>

#include <functional>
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

    // tell() tells the page, by scripts or signals. With none the news come right after: for a page that
    // answers at once.
    void send(const std::function<void()> &tell = [] {})
    {
        ++m_state->unheard;
        m_page->runAsOne(tell, [state = m_state, document = m_state->document](const QVariant &) {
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
