#pragma once

#include "filekey.h"

class PPTWebview;

// --- Where a deck is, below its server, from what the cloud says of its file

QString ipptAddress(const QString &folder, const QString &playerVersion);
QString epptAddress(const QString &source, const FileKey &key); // in the version that the key asks for
// An online document may be edited by who owns it.
bool mayEditDeck(const FileKey &key, quint64 userId);
// The newer players show videos in a window of their own when the address says so.
QString withVideoWindow(const QString &address);

// --- The whole way

constexpr int IpptPackage = 4; // the browser's number for the offline package with that player's page

QString deckServer(int pptType);
// Loads a deck from its full address. The page of the iPPT player may come from the browser's offline package
// instead; it is then told where the deck is.
void loadDeck(PPTWebview *player, const QString &address, const QString &token);
