// Plays the deck in the folder that the address names. Any user may have put it there: of its list only the data counts.
(async () => {
  const root = new URL(location.origin);
  root.pathname = `/${new URLSearchParams(location.search).get('file').replace(/^[/\\]+|[/\\]+$/g, '')}/`;
  const answer = await fetch(root.href + 'deck.js').catch(() => ({ok: false}));
  const list = answer.ok ? await answer.text() : '';
  await bindClient();
  if (!answer.ok)
    return myHtmlPpt.pptError(404, 'There is no such deck.');
  window.deck = {slides: JSON.parse(list.slice(list.indexOf('['), list.lastIndexOf(']') + 1))};
  myHtmlPpt.previewAndNoteInfoReady(JSON.stringify(deck.slides));
  startSlides(root.href, deck.slides);
})();
