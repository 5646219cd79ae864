#pragma once

#include "lmswindow.h"

#include <QTest>

constexpr char Window[] = "StudyActivity";

// The head of the sample page has a colour of its own for each status of the activity.
enum Status { Overview, Answering, Testing, Ended, Explaining, Reviewing };
inline const char *const Colours[] = {"#20242e", "#1e2a3a", "#33261e", "#2a2a2a", "#1f3328", "#2c2338"};

// The window with the activity, at one member.
class Activity final : public LmsWindow
{
public:
    explicit Activity(TestMember &member, const char *window = Window)
        : LmsWindow(member, window)
    { }

    bool worksIn(Status status)
    {
        return script("document.body && document.body.dataset.status") == QString::number(status);
    }
    void press(const char *button, const char *beside = "")
    {
        const QString pressed
            = QStringLiteral("(button => button ? (button.click(), true) : false)("
                             "[...document.querySelectorAll('button')].find(button => button.textContent"
                             " === '%1' && button.parentNode.textContent.includes('%2')))")
                  .arg(QLatin1String(button), QLatin1String(beside));
        QTRY_VERIFY2(script(pressed).toBool(), button);
    }
    void click(const QString &element) { ask("clickInPage", {{"element", element}}); }
    void doubleClick(const QString &element) { ask("clickInPage", {{"element", element}, {"double", true}}); }
    void clickFirstButton() { click("button:not([hidden])"); }
    void type(const char *answer)
    {
        script("document.getElementById('answer').focus()");
        ask("typeInPage", {{"text", answer}});
        QTRY_VERIFY2(typed().contains(answer), answer); // else what comes next may overtake the keys
    }
    bool hasAnswers(int count) // to an activity that is to start again
    {
        return script("document.getElementById('activities').textContent")
            .toString()
            .contains(QStringLiteral("Answers from before: %1").arg(count));
    }
    QString typed() { return script("document.getElementById('answer').value").toString(); }

    bool watches(Status status) { return LmsWindow::watches(Colours[status]); }
};
