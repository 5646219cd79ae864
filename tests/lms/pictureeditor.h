#pragma once

#include "lmswindow.h"

#include <QPoint>

// An editor in which somebody writes on pictures that a page of the courses has asked for.
class PictureEditor final : public LmsWindow
{
public:
    using LmsWindow::close;
    using LmsWindow::LmsWindow;

    bool isBusy() { return ask("isBusy").toBool(); }
    bool isReady() { return isOpen() && ask("imageView")["ready"].toBool() && !isBusy(); }
    bool hasInk() { return ask("imageView")["ink"].isArray(); }
    bool maySave() { return ask("read", {{"widget", "saveBtn"}, {"property", "enabled"}}).toBool(); }

    void draw(const QPoint &start = {280, 60})
    {
        const QPoint end = start + QPoint(50, 30);
        ask("drawOnImage",
            {{"path", QJsonArray{QJsonArray{start.x(), start.y()}, QJsonArray{end.x(), end.y()}}}});
    }
    void click(const char *button) { ask("click", {{"widget", button}}); }
    void close(const char *answer) // to the question whether to save
    {
        LmsWindow::close();
        WAIT_FOR(m_member.ask("dialog").isObject());
        m_member.tell("press", {{"button", answer}});
    }
};
