#pragma once

#include <QStringList>

// What goes if a member leaves the class now, by the names under which he knows it.
struct LostWork
{
    QStringList boards; // drawn on; he can still save them
    QStringList others; // windows with what nobody can save, and goes with the class
    QStringList typed; // pages with what he has typed there: it goes with him
    bool hasClosed = false; // boards that he can save once they are open again
    bool isLastHere = false;

    QString text() const; // for him; empty: nothing is lost
    // Than he has been told. Who leaves boards to the others hears of them again when nobody else is left.
    bool isMoreThan(const LostWork &told) const;
};
