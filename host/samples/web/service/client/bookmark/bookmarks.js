// The start pages of the shared browsers: the school's bookmarks and the user's own.
// bridge: the client's object; ask(): asks for the user's own; remove(id): deletes one of them.
function showBookmarks(bridge, ask, remove) {
  document.body.innerHTML = `
    <form id="go"><input id="address" aria-label="Address" placeholder="Enter an address"><button>Open</button></form>
    <p id="words" hidden>These are words, and can't be searched for here. Enter the address of a page, such as that of a
      search engine.</p>
    <h2>School bookmarks</h2>
    <ul id="school"></ul><p id="schoolNone">Your school has none.</p>
    <h2>My bookmarks</h2>
    <ul id="own"></ul><p id="ownNone">The star beside a page's address keeps it here.</p>`;
  const entry = (mark, own) => {
    const item = document.createElement('li');
    const open = document.createElement('button');
    open.textContent = mark.name || mark.url;
    open.title = mark.url;
    open.onclick = () => bridge.loadUrl(mark.url);
    item.append(open);
    if (own) {
      const drop = document.createElement('button');
      drop.className = 'drop';
      drop.textContent = '×';
      drop.title = 'Remove';
      drop.onclick = () => remove(String(mark.id));
      item.append(drop);
    }
    return item;
  };
  const fill = (id, marks, own) => {
    document.getElementById(id).replaceChildren(...marks.map((mark) => entry(mark, own)));
    document.getElementById(id + 'None').hidden = marks.length > 0;
  };
  window.kvoClientAPI = {
    callback(key, text) {
      if (key === 'getPrivateBookmark') fill('own', JSON.parse(text), true);
      else if (key === 'delPrivateBookMark') ask();
    },
  };
  // It comes escaped, as for a text between single quotes.
  const school = String(bridge.schoolBookmark()).replace(/\\(['\\])/g, '$1');
  fill('school', JSON.parse(school), false);
  document.getElementById('go').onsubmit = (event) => {
    event.preventDefault();
    const text = document.getElementById('address').value.trim();
    const areWords = text.includes(' ');
    document.getElementById('words').hidden = !areWords;
    if (!areWords)
      bridge.loadUrl(text);
  };
  window.refresh = ask;
  ask();
}
