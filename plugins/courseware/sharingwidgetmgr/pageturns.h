#pragma once

class QString;
class SharingWidget;

// Turns a window's pages for who speaks or holds the presenter pen, as far as he could with its own buttons.
// False: he couldn't, and the reason says why.
namespace PageTurns {

bool turn(SharingWidget *window, int pages, QString &reason); // back when negative
bool turnStep(SharingWidget *window, bool forward, QString &reason); // one animation of a slide
bool turnTo(SharingWidget *window, int page, QString &reason); // from 1; below 0: the last

} // namespace PageTurns
