#pragma once

// Which player shows a slide deck. The client and usage events know them by these numbers.
enum PlayerKind { PlainDeck = 0, DeckV10 = 10, IpptDeck = 11, EpptDeck = 12 };
