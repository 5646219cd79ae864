import {after, apply, join, moved} from './edits.js';

// A text that others write in too. The service puts all edits in an order. It changes those that come late to fit, and
// so do we with what it doesn't have yet. Words stay whole: of letters that are new at the same place, those that go on
// with a word come before those that begin one. keep() gets what the service doesn't have yet, for the next page that
// opens the document: it begins with that and sends it.
export default class SharedText {
  constructor({client, revision = 0, number = 0, unsent = []}, keep) {
    this.client = client || Date.now().toString(36) + Math.random().toString(36).slice(2);
    this.revision = revision; // that the service has told of
    this.number = number; // of the last edit that it has told of
    this.unsent = unsent; // each for the text after those before it
    this.isOut = unsent.length > 0; // the service may have the first one: it stays as it is
    this.start = this.end = 0; // of the letters that were written here last
    this.keep = keep;
  }

  write(edit) {
    const place = Math.max(0, Number.isInteger(edit[0]) ? edit[0] : 0); // a digit is a letter
    const letters = edit.find(part => typeof part === 'string');
    const begins = Boolean(letters) && !this.#goesOnAt(place);
    this.start = begins ? place : moved(this.start, edit, true);
    this.end = begins ? place + letters.length : moved(this.end, edit, false);
    if (begins || this.unsent.length <= Number(this.isOut)) {
      this.unsent.push({edit, begins});
    } else {
      const last = this.unsent[this.unsent.length - 1];
      last.edit = join(last.edit, edit);
    }
    this.#keep();
  }

  get isSaved() {
    return !this.unsent.length;
  }

  // What goes with a request that is sent now; null: the service has everything.
  send() {
    this.isOut = !this.isSaved;
    return this.isOut ? {client: this.client, number: this.number + 1, ...this.unsent[0]} : null;
  }

  // The whole text, with what the service didn't have when the last page went.
  begin({text, ...answer}) {
    this.take(answer);
    return this.unsent.reduce((result, {edit}) => apply(result, edit), text);
  }

  // Returns what the others have changed in the text on the screen, and where its selection is then: it keeps its
  // letters, and a caret goes along with what is written there, if that isn't the end of one's own word.
  take({revision, changes}, [start, end] = [0, 0]) {
    let shown = [];
    for (const {client, number, edit} of changes) {
      if (this.isOut && client === this.client && number === this.number + 1) {
        this.isOut = false;
        this.unsent.shift();
        ++this.number;
      } else {
        shown = join(shown, this.unsent.reduce((others, own) => this.#pass(others, own), edit));
      }
    }
    this.revision = revision;
    const isCaret = start === end;
    const stays = this.#goesOnAt(end);
    const selection = [moved(start, shown, isCaret && stays), moved(end, shown, !isCaret || stays)];
    this.start = moved(this.start, shown, false);
    this.end = moved(this.end, shown, true);
    this.#keep();
    return {edit: shown, selection};
  }

  #pass(others, own) {
    const {edit, begins} = own;
    own.edit = after(edit, others, !begins);
    return after(others, edit, begins);
  }

  // Behind a letter of one's own.
  #goesOnAt(place) {
    return this.start < place && place <= this.end;
  }

  #keep() {
    const {client, revision, number, unsent} = this;
    this.keep(unsent.length ? {client, revision, number, unsent} : {});
  }
}
