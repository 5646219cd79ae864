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
    { }

    // Right after the script that tells the page; or right before it, when the page may answer at once.
    void sent()
    {
        ++*m_unheard;
        m_page->runJavaScript(QStringLiteral("0"), [unheard = m_unheard](const QVariant &) { --*unheard; });
    }
    bool areUnheard() const { return *m_unheard > 0; }

private:
    QCefWebPage *const m_page;
    const std::shared_ptr<int> m_unheard = std::make_shared<int>(0);
};
