#pragma once

#include "unsavedboards.h"

#include <QSet>

class ImageViewer;
class SharingWidget;

// Only the page that has asked for pictures can have their strokes saved. Its member may be back in the class
// without it, or can't save them: then this computer keeps them, if its user operates the window. It brings
// them to the next class, whoever opens the pictures there.
class StandIn final
{
public:
    StandIn(const SharingWidget &window, const ImageViewer &viewer, UnsavedBoards &boards)
        : m_window(window)
        , m_viewer(viewer)
        , m_boards(boards)
    { }

    // The picture that shows from now on. No name: nobody writes there, or its list is here. isMarked: there
    // are strokes in its file, which say how it lies.
    void watch(const UnsavedBoards::Key &picture, bool isMarked = false);
    bool isNeeded() const; // another member has opened the pictures, and can't save them now
    bool bring(); // what is kept of it since another class. True once, as soon as that is possible
    void keep(); // what is written on the one that shows
    // The window closes, or other pictures follow. True: only this computer has what was written there.
    // settled: names of what is saved, or was given up.
    bool end(const QStringList &settled = {});

private:
    const SharingWidget &m_window;
    const ImageViewer &m_viewer;
    UnsavedBoards &m_boards;
    UnsavedBoards::Key m_picture;
    bool m_isMarked = false;
    QSet<QString> m_kept; // boards with what their opener couldn't save
};
