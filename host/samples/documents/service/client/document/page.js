// The page of an online document. The client's half is nativeDocument; without it the page works in any browser that
// has a token.

import {apply, between} from './edits.js';
import SharedText from './sharedtext.js';
import Undo from './undo.js';

const AnswerMs = 10000; // a broken line may not say that it is
const SlowestLine = 10; // letters a ms
const AgainMs = 500; // the service may have ended, and comes back
const MostPauses = 32; // between two tries
const MostListeners = 3; // a browser has six connections to a service, for everything
const LookMs = 1000; // how often the other pages ask
const ScrollMs = 100;
const WritingMs = 3000; // who writes stays where he is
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
let shared;
let shown = ''; // the text as it was when we looked last
let known = {}; // the service's last answer
let nameBefore = ''; // what the user finds in its field when he changes it
let isKept = true; // on this computer's disk, what the service doesn't have
let wishes = {}; // what else it is to hear: name, view, opens
let isListener = false; // its requests wait until there are news
let waiting = null; // ends such a request, or the time between two
let lastWritten = -WritingMs;
let lastWrittenTime = 0; // as other pages of this computer know it
let knownPlace = 0;
let composed; // once the input method has finished what it writes: until then it loses its place with each change

// --- The service

async function ask(what, fields, request = new AbortController()) {
  const body = JSON.stringify({key, ask: what, ...fields});
  let isLate = false;
  const end = setTimeout(() => {
    isLate = true;
    request.abort();
  }, AnswerMs + body.length / SlowestLine);
  try {
    const answer = await fetch('/client/document/service', {method: 'POST', signal: request.signal,
      headers: {Authorization: `Bearer ${token}`}, body});
    if (!answer.ok)
      throw answer.status;
    return answer.json();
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
  const news = shared.news;
  const told = wishes;
  wishes = {};
  const waits = isListener && !isFirst && !news && !Object.keys(told).length;
  waiting = waits ? new AbortController() : null;
  try {
    return await ask('sync', {revision: shared.revision, news: known.news, isFirst, waits, ...news, ...told},
      waiting || undefined);
  } catch (error) {
    wishes = {...told, ...wishes};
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
      const isRefused = Boolean(shared.news) && !known.mayWrite;
      if (shared.news) // nearly never: the call holds up the window
        nativeDocument.setRefused(isRefused);
      tell(isRefused ? 'You can only read this now. What you wrote last is kept here.' : '');
      if (isRefused || (!isListener && !shared.news && !Object.keys(wishes).length))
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
  shared = new SharedText(nativeDocument.unsent(key), unsent => {
    isKept = nativeDocument.keepUnsent(unsent);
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
  text.focus();
  tell('');
  nativeDocument.ready();
  stayInStep();
}

// --- From the others

function take(answer) {
  const {edit, selection} = shared.take(answer, [text.selectionStart, text.selectionEnd]);
  if (edit.length) {
    undo.othersWrote(edit);
    change(edit);
    if (selection[0] !== text.selectionStart || selection[1] !== text.selectionEnd) // the mouse may be at it
      text.setSelectionRange(...selection, text.selectionDirection);
    keepPlace();
  }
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
  const usual = !known.mayWrite ? 'Its author lets you only read this' : shared.news ? 'Saving …' : 'Everything is saved';
  at('state').textContent = problem || usual;
  document.querySelector('footer').classList.toggle('problem', Boolean(problem));
}

function countPages() {
  const pages = Math.ceil(text.value.split('\n').length / LinesOnPage);
  if (pages !== countPages.last)
    nativeDocument.pagesCounted(countPages.last = pages);
}

// --- A class scrolls together

const lineHeight = () => parseFloat(getComputedStyle(text).lineHeight);

function share() {
  if (!settings.isRoom || settings.authority !== '1')
    return;
  wishes.view = {by: shared.client, synced: settings.syncScroll, place: knownPlace = text.scrollTop / lineHeight()};
  speakUp();
}

function follow({by, synced, place}, isFirst) {
  const isOwn = by === shared.client && !isFirst; // the page has moved on since
  if (!settings.isRoom || synced === undefined || isOwn)
    return;
  if (!isFirst && synced !== settings.syncScroll) {
    settings.syncScroll = synced;
    nativeDocument.syncChanged(synced);
  }
  if (settings.syncScroll !== false && synced && performance.now() - lastWritten > WritingMs) {
    text.scrollTop = place * lineHeight();
    knownPlace = text.scrollTop / lineHeight();
  }
}

let scrollTimer = 0;
text.onscroll = () => {
  scrollTimer = scrollTimer || setTimeout(() => {
    scrollTimer = 0;
    if (settings.syncScroll && Math.abs(text.scrollTop / lineHeight() - knownPlace) > 0.1)
      share();
  }, ScrollMs);
};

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
    share();
});
nativeDocument.memberAuthorized.connect(() => {
  wishes.opens = true;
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

// The browser's own ends with each letter of the others.
text.onkeydown = event => {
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
    wishes.name = name;
    speakUp();
  } else {
    at('name').value = known.name;
  }
};
at('name').onblur = () => {
  if (at('name').value === nameBefore) // others may have renamed it while he stood there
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

at('history').onclick = trying(async () => {
  const list = at('versions');
  list.hidden = !list.hidden;
  if (list.hidden)
    return;
  const {versions} = await ask('versions');
  list.replaceChildren(...versions.reverse().map(({revision, time, author}) => {
    const button = document.createElement('button');
    button.textContent = `${new Date(time).toLocaleString([], {dateStyle: 'medium', timeStyle: 'short'})}, ${author}`;
    button.onclick = trying(async () =>
      nativeDocument.openVersion(JSON.stringify(await ask('openVersion', {revision}))));
    const item = document.createElement('li');
    item.append(button);
    return item;
  }));
  if (!versions.length)
    list.textContent = 'There are none yet.';
});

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
at('link').onmousedown = event => event.preventDefault(); // the caret stays
at('link').onclick = () => nativeDocument.openLink(linkAtCaret());

start();
