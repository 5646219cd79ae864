// Starts the player in the page of a deck, whose deck.js lists the slides.
startSlides(new URL('.', location.href).href, window.deck.slides);
