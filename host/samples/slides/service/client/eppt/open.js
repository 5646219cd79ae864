const tellThatItOnlyPlays = () => {
  const note = document.createElement('p');
  note.textContent = 'The sample cloud has no editor for slides: they can only be shown.';
  note.style.cssText = 'position: fixed; top: 0; left: 0; right: 0; margin: 0; padding: 10px; text-align: center;'
    + 'background: #1d2026; color: #d5dae5; font: 14px sans-serif';
  document.body.append(note);
  setTimeout(() => note.remove(), 8000);
};

// The document's slides go only to who may open it.
const open = async () => {
  await bindClient();
  // Outside a class the mode is "edit" or "play".
  const [name, mode] = new URLSearchParams(location.search).get('deck').split('/');
  const answer = await fetch('/client/eppt/deck/' + encodeURIComponent(name),
    {headers: {Authorization: 'Bearer ' + window.pageToken}});
  if (!answer.ok)
    return myHtmlPpt.pptError(answer.status, 'The document may not be opened.');
  const deck = await answer.json();
  myHtmlPpt.previewAndNoteInfoReady(JSON.stringify(deck.slides));
  startSlides(new URL(deck.root, location.origin).href, deck.slides);
  myHtmlPpt.updateBtnStatus(0);
  if (mode === 'edit')
    tellThatItOnlyPlays();
};
open().catch(error => myHtmlPpt.pptError(1, error.message));
