#pragma once

#include <QString>

class PPTWebview;

// Loads a deck from its full address. The page of the iPPT player may come from the browser's offline package
// instead; it is then told where the deck is.
void loadDeck(PPTWebview *player, const QString &address, const QString &token);
