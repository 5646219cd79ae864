// Plays the deck in the folder that the address names. Any user may have put it there: of its list only the data counts.
(async () => {
  const root = new URL(location.origin);
  root.pathname = `/${new URLSearchParams(location.search).get('file').replace(/^[/\\]+|[/\\]+$/g, '')}/`;
  const slides = await fetch(root.href + 'deck.js')
    .then((answer) => answer.text())
    .then((list) => JSON.parse(list.slice(list.indexOf('['), list.lastIndexOf(']') + 1)))
    .catch(() => undefined);
  await bindClient();
  if (!slides)
    return myHtmlPpt.pptError(404, 'There is no such deck.');
  window.deck = {slides};
  myHtmlPpt.previewAndNoteInfoReady(JSON.stringify(slides));
  startSlides(root.href, slides);
})();
