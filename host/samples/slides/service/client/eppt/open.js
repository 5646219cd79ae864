// The document's slides go only to who may open it.
const open = async () => {
  await bindClient();
  // Outside a class "/edit" or "/play" follows. This page only plays.
  const [name] = new URLSearchParams(location.search).get('deck').split('/');
  const answer = await fetch('/client/eppt/deck/' + encodeURIComponent(name),
    {headers: {Authorization: 'Bearer ' + window.pageToken}});
  if (!answer.ok)
    return myHtmlPpt.pptError(answer.status, 'The document may not be opened.');
  const deck = await answer.json();
  myHtmlPpt.previewAndNoteInfoReady(JSON.stringify(deck.slides));
  startSlides(new URL(deck.root, location.origin).href, deck.slides);
  myHtmlPpt.updateBtnStatus(0);
};
open().catch(error => myHtmlPpt.pptError(1, error.message));
