/*
 * Puts a test's questions to one window of one member. ask() adds the window's name, so script(),
 * colour() and whatever builds on them reach that window. The member is held by reference and has
 * to outlive the page.
 */
#pragma once

#include <support/testmember.h>

#include <QColor>

static const QJsonArray Header{0.9, 0.02}; // of every sample page

// The window in which a member browses or watches.
class Page
{
public:
    Page(TestMember &member, const char *window)
        : m_member(member)
        , m_window(window)
    { }

    bool isOpen() { return !m_member.window(m_window).isEmpty(); }
    QJsonValue ask(const char *command, QJsonObject arguments = {})
    {
        arguments.insert("window", m_window);
        return m_member.ask(command, arguments);
    }
    QJsonValue script(const char *script) { return ask("pageScript", {{"script", script}}); }
    bool isLoaded(const char *heading)
    {
        return isOpen()
            && script("document.readyState !== 'loading' && document.querySelector('h1').textContent")
            == heading;
    }
    // Null while he browses himself.
    QJsonValue colour(const QJsonArray &at = Header)
    {
        return isOpen() ? ask("watchedColour", {{"at", at}}) : QJsonValue();
    }
    bool isLike(const QColor &expected, const QJsonArray &at = Header)
    {
        // Null gives an invalid colour, so a closed window is like none. Otherwise each channel
        // may be off by up to 7: for a red of 36, 29 to 43 passes.
        const QColor shown(colour(at).toString());
        return shown.isValid() && qAbs(shown.red() - expected.red()) < 8
            && qAbs(shown.green() - expected.green()) < 8 && qAbs(shown.blue() - expected.blue()) < 8;
    }

private:
    TestMember &m_member;
    const QString m_window;
};
