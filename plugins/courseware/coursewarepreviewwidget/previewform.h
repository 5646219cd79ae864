#pragma once

#include <QUrl>

#include <functional>

// How a viewer enters its form in a preview window: what the window has to ask of it. The create operation
// that makes the form fills this in; what a form has no answer for stays as it is here:
//
//     QWidget *CoursewarePreviewWidget::createAudioForm(QString url)
//     {
//         auto *form = new AudioForm(this);
//         form->setUrl(onWebServer(url));
//         m_fileTypeName = QStringLiteral("音频");
//         m_form.pause = [form] { form->pause(); };
//         setDblClickTargetForFullScreen(form->outputWidget());
//         resizeToContent({490, 316}, {300, 170});
//         setPrintButtonVisible(false);
//         return form;
//     }
struct PreviewForm
{
    // For printing: from this address, or by way of the cloud when there is none.
    std::function<bool()> isLoaded = [] { return true; };
    std::function<int()> totalPage = [] { return 0; };
    std::function<QUrl()> printUrl = [] { return QUrl(); };

    // What the user has changed and would lose with the window. A save() ends in saved().
    std::function<bool()> isChanged = [] { return false; };
    std::function<void()> save = [] {};
    std::function<void(bool success)> saved = [](bool) {};
    std::function<void()> giveUp = [] {}; // he doesn't want it
    std::function<bool()> holdsEntries = [] { return false; }; // which nothing here can save

    // Asks whether the file may be sent or copied without what shows here and isn't saved in it. Empty: it
    // has all of that.
    std::function<QString()> questionBeforeCopying = [] { return QString(); };

    std::function<void()> pause = [] {}; // falls silent, and never starts to play
    std::function<void()> placeFloating = [] {}; // the window has moved or got another size
    std::function<void()> closing = [] {}; // the last call, with the window still whole
};
