/*
 * Tabulates the windows that members of a class act on together, each as a row of functions that
 * open it, change it and read back what it shows. These functions keep no state: they send
 * commands to the member they are given, and a null reading means that he has to be asked again
 * later. The cloud handler at the end serves what the rows open, so its paths, page titles and
 * colours come from the same constants that the rows use.
 */
#pragma once

#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <QBuffer>
#include <QColor>
#include <QImage>

#include <algorithm>
#include <functional>
#include <vector>

// Windows of all sorts, for lessons in which several members act on them.
namespace WindowKinds {

// Both the "src" that the picture window is opened with and the path that the cloud handler
// answers with the painted image, so the two can't drift apart.
inline const QString Photo = QStringLiteral("photo.png");
// Each key is a path in the cloud, the title of the page there and the name that a reading gives;
// the value is its background. The two colours are 160 + 0 + 160 = 320 apart, far more than nameOf
// tolerates, so a watched page can't pass for both. A colour added here has to keep such a
// distance.
inline const QMap<QString, QColor> Pages{{"red", "#c02020"}, {"blue", "#2020c0"}};

// Takes the arguments by value, so the caller's object stays as it was; a "window" already in them
// is replaced.
inline QJsonObject with(const QString &window, QJsonObject arguments = {})
{
    arguments.insert("window", window);
    return arguments;
}

// A window of some kind, what a member changes in it, and what it shows.
struct Kind
{
    const char *name;
    std::function<void(TestMember &member)> open;
    // The round picks the new value where there is a choice; buttons, the pen and the page turner
    // ignore it, since using them again is the change.
    std::function<void(TestMember &member, const QString &window, int round)> change;
    std::function<QJsonValue(TestMember &member, const QString &window)> read; // null: not ready
    bool isOpeners = false; // nobody else changes what it shows
    bool isBrowser = false; // a class has one
};

inline std::function<void(TestMember &)> file(const char *name)
{
    // Captures the pointer and not the text, so the name must outlive the function, as a literal
    // does.
    return [name](TestMember &member) { member.ask("open", {{"file", name}}); };
}

inline std::function<void(TestMember &, const QString &, int)> script(const char *text)
{
    // Puts the round in place of %1, so round 7 writes '7' into the sheet or the code.
    return [text](TestMember &member, const QString &window, int round) {
        member.ask("pageScript", with(window, {{"script", QString(text).arg(round)}}));
    };
}

inline std::function<void(TestMember &, const QString &, int)> button(const char *name)
{
    return [name](TestMember &member, const QString &window, int) {
        member.ask("pushButton", with(window, {{"widget", name}}));
    };
}

// Null: none of them, since the picture is still on its way.
inline QJsonValue nameOf(const QJsonValue &colour, const QMap<QString, QColor> &names)
{
    // Compared with the sum of the differences in red, green and blue. A watched #b82428 is 8 + 4
    // + 8 = 20 away from #c02020 and counts as red; black is 192 + 32 + 32 = 256 away and gives
    // null.
    constexpr int Farthest = 40; // coding changes them a little
    const QColor shown(colour.toString());
    const auto distance = [&shown](const QColor &one) {
        return qAbs(shown.red() - one.red()) + qAbs(shown.green() - one.green())
            + qAbs(shown.blue() - one.blue());
    };
    // Iterating a QMap yields its values, so the colours are compared here, and the iterator still
    // knows the key to return. The map must not be empty, or there would be nothing to
    // dereference.
    const auto nearest = std::min_element(names.begin(), names.end(),
        [&](const QColor &one, const QColor &other) { return distance(one) < distance(other); });
    return distance(*nearest) < Farthest ? nearest.key() : QJsonValue();
}

// Who watches it knows it by its colour, elsewhere the page runs and has a title.
inline QJsonValue sharedPage(TestMember &member, const QString &window)
{
    // Asks for the middle of the window, where the page has nothing but its background.
    const QJsonValue watched = member.ask("watchedColour", with(window, {{"at", QJsonArray{0.5, 0.5}}}));
    if (!watched.isNull())
        return nameOf(watched, Pages);
    // Any title other than a key of Pages, such as that of a page still loading, counts as not
    // ready.
    const QJsonValue title = member.ask("pageScript", with(window, {{"script", "document.title"}}));
    return Pages.contains(title.toString()) ? title : QJsonValue();
}

inline void turnPage(TestMember &member, const QString &window, int)
{
    // The relative address replaces the last part of the current one, so .../red becomes .../blue.
    // The closing 0 makes the script's result a plain number instead of the assigned address. Two
    // turns lead back to the page before them.
    member.ask(
        "pageScript", with(window, {{"script", "location = document.title === 'red' ? 'blue' : 'red'; 0"}}));
}

inline QJsonValue angle(TestMember &member, const QString &window)
{
    const QJsonObject view = member.ask("imageView", with(window)).toObject();
    return view["ready"].toBool() ? view["angle"] : QJsonValue();
}

inline const std::vector<Kind> Kinds{
    {"plain",
        [](TestMember &member) {
            member.ask("share", {{"window", "plain"}});
        },
        [](TestMember &member, const QString &window, int round) {
            // Rounds 0 to 3 show pages 1 to 4 and round 4 shows page 1 again, so a round never
            // repeats the page of the one before.
            member.ask("turnTo", with(window, {{"page", 1 + round % 4}}));
        },
        [](TestMember &member, const QString &window) { return member.ask("page", with(window)); }},
    {"slides", file("Volcanoes.pptx"),
        [](TestMember &member, const QString &window, int) { member.ask("penDown", with(window)); },
        [](TestMember &member, const QString &window) {
            return member.ask("deck", with(window)).toObject().value("position");
        }},
    {"sheet", file("School fair.xlsx"), script("sheet.choose('B3'); sheet.change('B3', '%1')"),
        [](TestMember &member, const QString &window) {
            return member.ask("sheet", with(window, {{"cell", "B3"}}));
        }},
    {"code", file("Prime numbers.py"),
        // As a user can: not before the class's text is there.
        script("(editor => editor.getOption('readOnly') || editor.replaceRange('%1', {line: 0, ch: 0}))"
               "(document.querySelector('.CodeMirror').CodeMirror)"),
        [](TestMember &member, const QString &window) {
            // An empty text becomes null, so an editor that the class's text hasn't reached counts
            // as not ready.
            return member.ask("pageScript",
                with(window,
                    {{"script", "document.querySelector('.CodeMirror').CodeMirror.getValue() || null"}}));
        }},
    {"document", file("The water cycle.pdf"),
        [](TestMember &member, const QString &window, int round) {
            // Odd rounds scroll to 1000 and even ones to 2000, so each round moves the document
            // again.
            member.ask("scrollDocument", with(window, {{"value", round % 2 ? 1000 : 2000}}));
        },
        [](TestMember &member, const QString &window) {
            const QJsonObject document = member.ask("document", with(window)).toObject();
            return document["ready"].toBool() ? QJsonValue(document["place"].toArray().at(0)) : QJsonValue();
        }},
    {"picture",
        [](TestMember &member) {
            member.ask("showImage", {{"window", "photo"}, {"src", Photo}});
        },
        button("rotateBtn"), angle},
    {"video", file("Counting.mp4"), button("playButton"),
        [](TestMember &member, const QString &window) {
            const QJsonObject player = member.ask("player", with(window)).toObject();
            return player["loaded"].toBool() ? player["state"] : QJsonValue();
        }},
    {"web page",
        [](TestMember &member) {
            // The address is only known once the member runs, so it is put together here and not
            // when the table is built.
            member.ask("openPage", {{"url", member.state("cloud").toString() + "/red"}});
        },
        turnPage, sharedPage, true, true},
};

// On the extended screen, where only the teacher works.
inline const std::vector<Kind> ExtendedKinds{
    {"extended document",
        [](TestMember &member) {
            member.ask("open", {{"file", "Rivers.pdf"}, {"extended", true}});
        },
        [](TestMember &member, const QString &window, int round) {
            member.ask("scrollDocument", with(window, {{"value", round % 2 ? 1000 : 2000}}));
        },
        [](TestMember &member, const QString &window) {
            const QJsonObject document = member.ask("document", with(window)).toObject();
            return document["ready"].toBool() ? QJsonValue(document["place"].toArray().at(0)) : QJsonValue();
        },
        true},
    {"extended slides",
        [](TestMember &member) {
            member.ask("open", {{"file", "Volcanoes 2010.pptx"}, {"extended", true}});
        },
        [](TestMember &member, const QString &window, int) { member.ask("extendedDeck", with(window)); },
        [](TestMember &member, const QString &window) {
            return member.ask("deck", with(window)).toObject().value("position");
        },
        true},
};

// What the cloud says in such a lesson: the samples, a photo, and a page for each colour.
inline CloudServer::Handler cloud(const CoursewareFolder &folder)
{
    QImage photo(800, 500, QImage::Format_RGB32);
    photo.fill(Qt::darkGreen);
    CloudAnswer picture;
    // Writes straight into the answer's body, so the image has to be saved before the handler
    // below copies the answer.
    QBuffer buffer(&picture.body);
    photo.save(&buffer, "PNG");
    // The picture is copied into the handler, but the folder is only referred to and must live as
    // long as the handler does.
    return [&folder, picture](const CloudRequest &request) {
        if (Pages.contains(request.path)) {
            CloudAnswer page;
            page.contentType = "text/html";
            page.body = QStringLiteral("<title>%1</title><body style='background: %2'>")
                            .arg(request.path, Pages[request.path].name())
                            .toUtf8();
            return page;
        }
        // The photo is looked for before the folder, which answers every path that is neither a
        // page nor the photo.
        return request.path == Photo ? picture : folder.answer(request);
    };
}

} // namespace WindowKinds
