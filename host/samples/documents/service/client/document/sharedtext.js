import {after, apply, join} from './edits.js';

// True: the name is this page's as long as it lives.
export const claim = name => new Promise(done => navigator.locks.request(name, {ifAvailable: true}, lock => {
  done(Boolean(lock));
  return lock && new Promise(() => {});
}));

// A text that others write in too. The service puts all edits in an order: one of ours that came too late for it is
// changed to fit, and sent again. What the service doesn't have yet stays in the browser, so the next page that opens
// the document sends it.
export default class SharedText {
  static async open(key) {
    const prefix = `document ${key} `;
    for (const name of Object.keys(localStorage).filter(name => name.startsWith(prefix))) {
      if (await claim(name))
        return new SharedText(name, JSON.parse(localStorage[name]));
    }
    const name = prefix + Date.now().toString(36) + Math.random().toString(36).slice(2);
    await claim(name);
    return new SharedText(name, {});
  }

  constructor(name, {revision = 0, number = 0, sent = null, waiting = []}) {
    this.client = name;
    this.revision = revision; // that the service has told of
    this.number = number;
    this.sent = sent; // an edit that it may have
    this.waiting = waiting; // what was written since
  }

  write(edit) {
    this.waiting = join(this.waiting, edit);
    this.#keep();
  }

  // The next request to the service says this; null: it has everything.
  get news() {
    if (!this.sent && this.waiting.length) {
      this.sent = this.waiting;
      this.waiting = [];
      ++this.number;
      this.#keep();
    }
    return this.sent && {client: this.client, number: this.number, edit: this.sent};
  }

  // The whole text, with what the service didn't have when the last page went.
  begin({text, ...answer}) {
    this.take(answer);
    return apply(apply(text, this.sent || []), this.waiting);
  }

  // Returns the others' edits as they fit the text on the screen.
  take({revision, changes}) {
    const edits = [];
    for (const {client, number, edit} of changes) {
      if (client === this.client && number === this.number && this.sent) {
        this.sent = null;
        continue;
      }
      const own = this.sent || [];
      const others = after(edit, own, true);
      this.sent = this.sent && after(own, edit, false);
      edits.push(after(others, this.waiting, true));
      this.waiting = after(this.waiting, others, false);
    }
    this.revision = revision;
    this.#keep();
    return edits;
  }

  #keep() {
    const {revision, number, sent, waiting} = this;
    if (sent || waiting.length)
      localStorage[this.client] = JSON.stringify({revision, number, sent, waiting});
    else
      localStorage.removeItem(this.client);
  }
}
