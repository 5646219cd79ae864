#pragma once

#include "windowkinds.h"

#include <casting/castingscreen.h>
#include <vnc/remotecomputer.h>

#include <memory>

// Windows that show pages and screens of others.
namespace WindowKinds {

// --- Practice

inline void leadPractice(TestMember &teacher, const QString &window, int round)
{
    const QJsonObject students{{"widget", "studentBox"}, {"property", "visible"}}; // once it has begun
    if (round % 3 == 0)
        turnPage(teacher, window, round);
    else if (round % 3 == 1 && teacher.ask("read", with(window, students)).toBool())
        teacher.ask("type", with(window, {{"widget", "studentBox"}, {"key", round % 2 ? "Up" : "Down"}}));
    else
        teacher.ask("pushButton", with(window, {{"widget", "practiceBtn"}}));
}

// How far it is, whose page is shown, and that page, unless each has his own.
inline QJsonValue practice(TestMember &member, const QString &window)
{
    constexpr int Size = 4 + 8; // of the first two, at the end of the status
    const QString status = member.ask("windowStatus", with(window)).toString();
    const QByteArray state = QByteArray::fromBase64(status.toLatin1()).right(Size);
    const bool isPractising = state.at(0) % 2;
    const QJsonValue page = sharedPage(member, window);
    return page.isNull() ? page : QJsonArray{QString(state.toHex()), isPractising ? QString() : page};
}

// --- The course

// Presses any of its buttons, or lets a student explain.
inline void leadCourse(TestMember &teacher, const QString &window, int round)
{
    const QString press
        = "if (now.status === Explaining && %1 % 2) letExplain('1001'); else (buttons => buttons[%1 %"
          " buttons.length].click())([...document.querySelectorAll('.card:not(:last-child) button, #tools"
          " button')].filter(button => button.offsetParent)); true";
    if (!teacher.ask("pageScript", with(window, {{"script", press.arg(round)}})).toBool())
        teacher.ask(window == "Exam" ? "openExam" : "openActivity"); // takes it back from who explains
}

// How far the activity is. Each page knows it, and shows it by its colour.
inline QJsonValue stage(TestMember &member, const QString &window)
{
    static const QMap<QString, QColor> colours{{"0", "#20242e"}, {"1", "#1e2a3a"}, {"2", "#33261e"},
        {"3", "#2a2a2a"}, {"4", "#1f3328"}, {"5", "#2c2338"}};
    const QJsonValue watched = member.ask("watchedPage", with(window));
    return watched.isNull()
        ? member.ask("pageScript", with(window, {{"script", "document.body.dataset.status || null"}}))
        : nameOf(watched, colours);
}

// --- The teacher's page with homework, and its pictures over it

inline void correctHomework(TestMember &teacher, const QString &page, int round)
{
    if (teacher.window("HomeworkImage").isEmpty())
        teacher.ask("pageScript", with(page, {{"script", "document.images[0].onclick(); 0"}}));
    else
        button("rotateBtn")(teacher, "HomeworkImage", round);
}

inline QJsonValue homework(TestMember &member, const QString &)
{
    return member.window("HomeworkImage").isEmpty() ? QJsonValue("page") : angle(member, "HomeworkImage");
}

// --- Screens of other computers

inline Kind casting()
{
    const auto phone = std::make_shared<CastingScreen>("Phone", Pages["red"], Pages["red"]);
    return {"casting",
        [phone](TestMember &member) {
            member.ask("openCasting");
            QVERIFY(phone->cast(member.ask("castingCode").toString()));
        },
        [phone](TestMember &, const QString &, int round) {
            const QColor colour = Pages[round % 2 ? "blue" : "red"];
            phone->paint(colour, colour);
        },
        [](TestMember &member, const QString &) { return nameOf(member.ask("casting")["colour"], Pages); }};
}

inline Kind remoteDesktop()
{
    const QJsonObject click{{"x", 75}, {"y", 75}}; // changes its colour
    const QJsonObject place{{"x", 90}, {"y", 90}}; // beside the mouse
    const auto computer = std::make_shared<std::unique_ptr<RemoteComputer>>();
    return {"remote desktop",
        [computer](TestMember &member) {
            *computer = std::make_unique<RemoteComputer>();
            (*computer)->share("secret");
            member.ask("openRemoteDesktop", {{"port", (*computer)->port()}, {"password", "secret"}});
        },
        [click](TestMember &member, const QString &, int) { member.ask("clickRemote", click); },
        [place](TestMember &member, const QString &) { return member.ask("remoteDesktop", place); }};
}

inline std::vector<Kind> liveKinds()
{
    const auto ask = [](const char *command, const QJsonObject &arguments = {}) {
        return [=](TestMember &member) { member.ask(command, arguments); };
    };
    return {
        {"web application", file("Drawing together.eda"),
            script("shareStroke({color: 'red', points: [[0, %1]]}); true"),
            [](TestMember &member, const QString &window) {
                const char *const drawing = "typeof strokes === 'object' ? JSON.stringify(strokes) : null";
                return member.ask("pageScript", with(window, {{"script", drawing}}));
            }},
        {"game", ask("openMaterial", {{"name", "Game"}, {"url", "red"}}), turnPage, sharedPage, true, true},
        {"practice",
            [](TestMember &member) {
                const QString url = member.state("cloud").toString() + "/red";
                member.ask("openPage", {{"url", url}, {"practice", true}});
            },
            leadPractice, practice, true, true},
        {"activity", ask("openActivity"), leadCourse, stage, true},
        {"test", ask("openExam"), leadCourse, stage, true},
        {"homework", ask("openHomework", {{"url", "/client/lmsbleach/tasks/homework.html"}}), correctHomework,
            homework, true},
        casting(),
        remoteDesktop(),
    };
}

} // namespace WindowKinds
