// Starts the player in the page of a deck, whose deck.js lists the slides. They lie beside the page, unless it names
// another folder.
startSlides(new URL(window.deck.folder || '.', location.href).href, window.deck.slides);
