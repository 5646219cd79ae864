import {after, apply, join} from './edits.js';

// A text that others write in too. The service puts all edits in an order: one of ours that came too late for it is
// changed to fit, and sent again. keep() gets what the service doesn't have yet, for the next page that opens the
// document: it begins with that and sends it.
export default class SharedText {
  constructor({client, revision = 0, number = 0, sent = null, waiting = []}, keep) {
    this.client = client || Date.now().toString(36) + Math.random().toString(36).slice(2);
    this.revision = revision; // that the service has told of
    this.number = number;
    this.sent = sent; // an edit that it may have
    this.waiting = waiting; // what was written since
    this.keep = keep;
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
    const {client, revision, number, sent, waiting} = this;
    this.keep(sent || waiting.length ? {client, revision, number, sent, waiting} : {});
  }
}
