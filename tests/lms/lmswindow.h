#pragma once

#include <support/testmember.h>

#include <QColor>
#include <QTest>

#define WAIT_FOR(condition) QTRY_VERIFY(condition)

// A window with a page of the courses, at one member.
class LmsWindow
{
public:
    LmsWindow(TestMember &member, const char *window)
        : m_member(member)
        , m_window(QLatin1String(window))
    { }

    QJsonValue ask(const char *command, QJsonObject arguments = {})
    {
        arguments.insert("window", m_window);
        return m_member.ask(command, arguments);
    }
    void close() { m_member.tell("close", {{"window", m_window}}); } // it may ask
    bool isOpen() { return !m_member.window(m_window).isEmpty(); }
    QJsonValue script(const QString &script) // on his own page
    {
        return isOpen() ? ask("pageScript", {{"script", script}}) : QJsonValue();
    }
    bool isMasked() { return ask("read", {{"widget", "pageMask"}, {"property", "visible"}}).toBool(); }

protected:
    bool watches(const QColor &expected) // on another member's
    {
        if (!isOpen())
            return false;
        const QColor shown(ask("watchedPage").toString());
        constexpr int Near = 8; // what coding does to a colour that changes a little
        return shown.isValid() && qAbs(shown.red() - expected.red()) < Near
            && qAbs(shown.green() - expected.green()) < Near && qAbs(shown.blue() - expected.blue()) < Near;
    }

    TestMember &m_member;
    const QString m_window;
};
