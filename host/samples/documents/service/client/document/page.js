// The page of an online document. The client's half is nativeDocument; without it the page works in any browser that
// has a token.

import {apply, between} from './edits.js';
import SharedText from './sharedtext.js';
import Undo from './undo.js';
import View from './view.js';

const AnswerMs = 10000; // a broken line may not say that it is
const SlowestLine = 10; // letters a ms
const AgainMs = 500; // the service may have ended, and comes back
const MostPauses = 32; // between two tries
const MostListeners = 3; // a browser has six connections to a service, for everything
const LookMs = 1000; // how often the other pages ask
const VersionsMs = 1000;
const ScrollMs = 100;
const TypingMs = 500; // not with each letter
const WritingMs = 10000; // a writer stays at that place for so long, also to look something up
const LeadMs = 10000; // the class looks at one writer at a time
const LinesOnPage = 45;
const LongEdit = 200; // parts: the whole text is quicker
const LostMs = 60000; // a window that comes back after a lost line goes on where its user was writing
const NotSignedIn = 401, NotFound = 404, DiskFull = 507;
const isFinal = status => [NotSignedIn, NotFound].includes(status);
const problems = {
  [NotSignedIn]: 'Open this document again to go on. What you write is kept here.',
  [NotFound]: 'This document has been deleted. Copy what you still need.',
  [DiskFull]: 'The service has no room left. What you write is kept here until it has.',
};

const at = id => document.getElementById(id);
const pause = ms => new Promise(resolve => setTimeout(resolve, ms));
const key = new URLSearchParams(location.search).get('key');
const caretName = `caret ${key}`;
const {nativeDocument} = window;

const text = at('text');
let token = window.pageToken;
let settings = nativeDocument.settings();
const undo = new Undo();
const view = new View(text);
let shared;
let shown = ''; // the text as it was when we looked last
let known = {}; // the service's last answer
let nameBefore = ''; // what stood in its field before the user changed it
let unsent = {}; // edits that the service doesn't have
let newName = ''; // likewise
let isKept = true; // both, on this computer's disk
let wishes = {}; // what else it is to hear: name, view
let opens = false; // to the class, as long as that has it open
let isListener = false; // its requests wait until there are news
let waiting = null; // ends such a request, or the time between two
let lastWritten = -WritingMs;
let lastWrittenTime = 0; // as other pages of this computer know it
let hasPointed = false; // to a place in the text, since the others have heard
let lastLed = -LeadMs; // by others
let following = 0; // a timer, while the class looks at another place
let composed; // once the input method has finished what it writes: until then it loses its place with each change

function keep() {
  isKept = nativeDocument.keepUnsent(newName ? {...unsent, newName} : unsent);
}

// --- The service

async function ask(what, fields, request = new AbortController()) {
  const body = JSON.stringify({key, ask: what, ...fields});
  let isLate = false;
  let end;
  const waitFor = length => {
    clearTimeout(end);
    end = setTimeout(() => {
      isLate = true;
      request.abort();
    }, AnswerMs + length / SlowestLine);
  };
  waitFor(body.length);
  try {
    const answer = await fetch('/client/document/service', {method: 'POST', signal: request.signal,
      headers: {Authorization: `Bearer ${token}`}, body});
    if (!answer.ok)
      throw answer.status;
    waitFor(Number(answer.headers.get('Content-Length')));
    return await answer.json();
  } catch (error) {
    throw isLate ? 'late' : error;
  } finally {
    clearTimeout(end);
  }
}

function speakUp() {
  if (waiting)
    waiting.abort();
}

async function sync(isFirst) {
  const news = shared.send();
  const wished = wishes;
  wishes = {};
  const {view: viewNow, ...told} = wished;
  if (viewNow && shared.unsent.length > 1) // it speaks of letters that the others don't have yet
    wishes.view = viewNow;
  else if (viewNow)
    told.view = viewNow();
  const waits = isListener && !isFirst && !news && !Object.keys(told).length;
  waiting = waits ? new AbortController() : null;
  try {
    const answer = await ask('sync', {revision: shared.revision, news: known.news, isFirst, waits, opens,
      isInClass: Boolean(settings.isRoom), ...news, ...told}, waiting || undefined);
    if (told.name && told.name === newName) {
      newName = '';
      keep();
    }
    return answer;
  } catch (error) {
    wishes = {...wished, ...wishes};
    throw error;
  } finally {
    waiting = null;
  }
}

function untilNextLook() {
  return new Promise(done => {
    setTimeout(done, LookMs);
    waiting = {abort: done};
  });
}

// Nobody waits for a page out of sight: it tries more and more seldom.
async function untilNextTry(tries) {
  let pauses = Math.min(2 ** tries, MostPauses);
  do
    await pause(AgainMs);
  while (--pauses > 0 && document.hidden);
}

// True: the name is this page's as long as it lives.
const claim = name => new Promise(done => navigator.locks.request(name, {ifAvailable: true}, lock => {
  done(Boolean(lock));
  return lock && new Promise(() => {});
}));

async function stayInStep() {
  for (let i = 0; i < MostListeners && !isListener; ++i)
    isListener = await claim(`listener ${i}`);
  for (let tries = 0;;) {
    try {
      const answer = await sync(false);
      await composed;
      take(answer);
      tries = 0;
      const isRefused = !shared.isSaved && !known.mayWrite;
      if (!shared.isSaved) // nearly never: the call holds up the window
        nativeDocument.setRefused(isRefused);
      tell(isRefused ? 'You can only read this now. What you wrote last is kept here.' : '');
      if (isRefused || (!isListener && shared.isSaved && !Object.keys(wishes).length))
        await untilNextLook();
    } catch (error) {
      if (error.name === 'AbortError')
        continue;
      if (error === NotSignedIn) {
        token = nativeDocument.newToken(); // the page has been open for a day
        if (!tries++)
          continue;
      }
      nativeDocument.setRefused(isFinal(error));
      tell(problems[error] || 'The service can\'t be reached. What you write is kept here until it is back.');
      await untilNextTry(tries++);
    }
  }
}

async function start() {
  const left = nativeDocument.unsent(key);
  if (left.newName)
    wishes.name = newName = left.newName;
  shared = new SharedText(left, edits => {
    unsent = edits;
    keep();
  });
  for (let tries = 0;; ++tries) {
    try {
      const answer = await sync(true);
      text.value = shown = shared.begin(answer);
      take({...answer, changes: []});
      break;
    } catch (status) {
      if (isFinal(status)) {
        nativeDocument.setRefused(true);
        tell(status === NotFound ? 'There is no such document.' : 'This document opens only for who is signed in.');
        return;
      }
      tell(problems[status] || 'The service can\'t be reached.');
      await untilNextTry(tries);
    }
  }
  if (settings.openWay === 1)
    text.placeholder = 'Write here, all together.';
  const caret = JSON.parse(localStorage[caretName] || '{}');
  lastWrittenTime = caret.time || 0;
  const place = Date.now() - lastWrittenTime < LostMs ? caret.place : 0;
  text.setSelectionRange(place, place);
  text.focus({preventScroll: Boolean(known.view.synced)}); // the class has its place
  tell('');
  nativeDocument.ready();
  stayInStep();
}

// --- From the others

function take(answer) {
  const {edit, selection} = shared.take(answer, [text.selectionStart, text.selectionEnd]);
  if (edit.length) {
    undo.othersWrote(edit);
    view.keep(edit, () => change(edit));
    if (selection[0] !== text.selectionStart || selection[1] !== text.selectionEnd) // the mouse may be at it
      text.setSelectionRange(...selection, text.selectionDirection);
    keepPlace();
  }
  if (answer.revision !== known.revision)
    showVersionsSoon(VersionsMs);
  const isFirst = known.news === undefined;
  if ((!isFirst || settings.isRoom) && answer.name !== known.name) // a class may have heard of an earlier one only
    nativeDocument.nameChanged(`${answer.name}.edoc`, answer.renamedBy);
  if (answer.name !== known.name && (document.activeElement !== at('name') || isFirst))
    at('name').value = nameBefore = answer.name;
  if (JSON.stringify(answer.view) !== JSON.stringify(known.view))
    follow(answer.view, isFirst);
  known = answer;
  at('user').textContent = answer.user;
  updateRights();
  countPages();
}

// Returns where the last change ends.
function change(edit) {
  const isLong = edit.length > LongEdit;
  if (isLong)
    text.value = apply(text.value, edit);
  let place = 0, end = 0;
  for (const part of edit) {
    if (typeof part === 'number' && part > 0) { // a digit is a letter
      place += part;
      continue;
    }
    const letters = typeof part === 'string' ? part : '';
    if (!isLong)
      text.setRangeText(letters, place, place - (letters ? 0 : part), 'preserve');
    end = place += letters.length;
  }
  shown = text.value;
  return end;
}

function tell(problem) {
  if (!isKept)
    problem = 'The disk of this computer is full. Leave this window open until everything is saved.';
  else if (!problem && text.value.length >= text.maxLength)
    problem = 'This document is full: it takes no more letters.';
  const usual = !known.mayWrite ? 'Its author lets you only read this' : shared.isSaved ? 'Everything is saved' : 'Saving …';
  at('state').textContent = problem || usual;
  document.querySelector('footer').classList.toggle('problem', Boolean(problem));
}

function countPages() {
  const pages = Math.ceil(text.value.split('\n').length / LinesOnPage);
  if (pages !== countPages.last)
    nativeDocument.pagesCounted(countPages.last = pages);
}

// --- A class scrolls together

function share(isPointing) {
  if (!settings.isRoom || settings.authority !== '1')
    return;
  wishes.view = () => {
    const {letter, part} = view.place;
    const caret = isPointing && view.shows(text.selectionEnd) ? text.selectionEnd : undefined;
    return {by: shared.client, synced: settings.syncScroll, letter, part, caret};
  };
  speakUp();
}

function follow({by, synced, ...place}, isFirst) {
  clearTimeout(following);
  following = 0;
  const isOwn = by === shared.client && !isFirst; // the page has moved on since
  if (!settings.isRoom || synced === undefined || isOwn)
    return;
  lastLed = performance.now();
  if (!isFirst && synced !== settings.syncScroll) {
    settings.syncScroll = synced;
    nativeDocument.syncChanged(synced);
  }
  if (settings.syncScroll !== false && synced)
    following = setTimeout(() => {
      following = 0;
      view.show(place);
    }, lastWritten + WritingMs - performance.now());
}

let shareTimer = 0;
function shareIn(ms) {
  shareTimer = shareTimer || setTimeout(() => {
    shareTimer = 0;
    const leads = hasPointed && !following && performance.now() - lastLed > LeadMs;
    if (settings.syncScroll && (view.hasScrolled || leads))
      share(hasPointed);
    hasPointed = false;
  }, ms);
}
text.onscroll = () => shareIn(ScrollMs);

function point() {
  hasPointed = true;
  shareIn(TypingMs);
}
text.onmouseup = text.onkeyup = point;

// --- The client

function updateRights() {
  const mayUse = settings.authority === '1';
  text.readOnly = at('name').disabled = !(known.mayWrite && mayUse);
  at('history').disabled = at('download').disabled = !mayUse;
}

nativeDocument.settingsChanged.connect(next => {
  const isSwitched = settings.syncScroll !== undefined && next.syncScroll !== settings.syncScroll;
  settings = next;
  updateRights();
  if (isSwitched)
    share(false);
});
nativeDocument.memberAuthorized.connect(() => {
  opens = true;
  speakUp();
});

// --- The user

function keepPlace() {
  localStorage[caretName] = JSON.stringify({place: text.selectionEnd, time: lastWrittenTime});
}

function write(edit) {
  lastWritten = performance.now();
  lastWrittenTime = Date.now();
  shared.write(edit);
  keepPlace();
  view.wrote(edit);
  point();
  tell('');
  speakUp();
}

text.oninput = () => {
  const edit = between(shown, text.value, text.selectionEnd);
  undo.wrote(edit, shown);
  shown = text.value;
  write(edit);
};

text.addEventListener('compositionstart', () => {
  composed = new Promise(done => {
    for (const event of ['compositionend', 'blur'])
      text.addEventListener(event, done, {once: true});
  });
});

text.onkeydown = event => {
  if (event.key === 'Tab' && !event.shiftKey && !event.ctrlKey && !text.readOnly) {
    event.preventDefault(); // else the next words would become the document's name
    document.execCommand('insertText', false, '\t');
    return;
  }
  // The browser's own steps back end with each letter of the others.
  const letter = event.key.toLowerCase();
  if (!event.ctrlKey || event.altKey || !['y', 'z'].includes(letter))
    return;
  event.preventDefault();
  const edit = !text.readOnly && undo.step(letter === 'y' || event.shiftKey, shown);
  if (!edit)
    return;
  const place = change(edit);
  text.setSelectionRange(place, place);
  text.blur(); // the caret comes into view
  text.focus();
  write(edit);
};

at('name').onchange = () => {
  const name = at('name').value.trim();
  if (name) {
    wishes.name = newName = name;
    keep();
    speakUp();
  } else {
    at('name').value = known.name;
  }
};
at('name').onblur = () => {
  if (at('name').value === nameBefore) // others may have renamed it meanwhile
    at('name').value = nameBefore = known.name;
};
at('name').onkeydown = event => {
  if (event.key !== 'Enter')
    return;
  event.preventDefault(); // else it breaks the line there
  text.focus();
};

const trying = action => () => action().catch(() => tell('The service can\'t be reached.'));

at('download').onclick = trying(async () => {
  const {path} = await ask('export');
  nativeDocument.download(location.origin + path);
});

const showVersions = trying(async () => {
  const list = at('versions');
  const {versions} = await ask('versions');
  list.replaceChildren(...versions.reverse().map(({revision, time, author}) => {
    const button = document.createElement('button');
    const day = new Date(time).toLocaleString([], {dateStyle: 'medium', timeStyle: 'short'});
    button.textContent = author ? `${day}, ${author}` : day; // nobody has written what was converted
    button.onclick = trying(async () =>
      nativeDocument.openVersion(JSON.stringify(await ask('openVersion', {revision}))));
    const item = document.createElement('li');
    item.append(button);
    return item;
  }));
  if (!versions.length)
    list.textContent = 'There are none yet.';
});
at('history').onclick = event => {
  if (event.detail > 1) // the second half of a double click
    return;
  at('versions').hidden = !at('versions').hidden;
  showVersionsSoon();
};

let versionsTimer = 0;
function showVersionsSoon(ms = 0) {
  versionsTimer = versionsTimer || setTimeout(() => {
    versionsTimer = 0;
    if (!at('versions').hidden)
      showVersions();
  }, ms);
}

// The address in which the caret stands. Texts may have no blanks at all.
function linkAtCaret() {
  const {value} = text;
  let begin = text.selectionStart;
  while (begin > 0 && /\S/.test(value[begin - 1]))
    --begin;
  const [word] = value.slice(begin).match(/^\S*/);
  return /^https?:\/\//.test(word) ? word : '';
}
document.onselectionchange = () => {
  at('link').hidden = !linkAtCaret();
};
at('link').onclick = () => nativeDocument.openLink(linkAtCaret());

document.onmousedown = event => {
  if (event.target.localName === 'button' && document.activeElement === text)
    event.preventDefault(); // who has pressed it writes on
};

start();
