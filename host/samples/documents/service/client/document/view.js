import {moved} from './edits.js';

// What shows of a text field, told by letters: each window wraps the text at its own width. A place is {letter, part,
// caret}: the first letter of the uppermost line, how much of that line is out of sight, and a letter that has to be in
// view, too, if there is one. A field doesn't say where its letters stand: the same text lies unseen behind it.
export default class View {
  constructor(field) {
    this.field = field;
    this.copy = document.createElement('div');
    this.copy.id = 'copy';
    this.copy.append('');
    field.after(this.copy);
    this.known = {letter: 0, part: 0};
    this.top = 0; // where the field is scrolled to there
    new ResizeObserver(() => this.show(this.known)).observe(field);
  }

  get hasScrolled() {
    return this.field.scrollTop !== this.top;
  }

  get place() {
    if (!this.hasScrolled)
      return this.known;
    this.#copyText();
    this.top = this.field.scrollTop;
    let letter = 0, end = this.field.value.length;
    while (letter < end) {
      const middle = Math.floor((letter + end) / 2);
      if (this.#lineOf(middle).bottom <= this.top)
        letter = middle + 1;
      else
        end = middle;
    }
    const line = this.#lineOf(letter);
    this.known = {letter, part: (this.top - line.top) / line.height};
    return this.known;
  }

  shows(letter) {
    this.#copyText();
    const {top, bottom} = this.#lineOf(letter);
    const above = this.field.scrollTop;
    return bottom > above && top < above + this.field.clientHeight;
  }

  show(place) {
    this.#copyText();
    this.known = place;
    const {letter, part, caret} = place;
    const line = this.#lineOf(letter);
    let top = letter || part > 0 ? line.top + (Number(part) || 0) * line.height : 0; // with the margin above the text
    if (caret !== undefined) {
      const {top: above, bottom, height} = this.#lineOf(caret);
      top = Math.min(above - height / 2, Math.max(top, bottom + height / 2 - this.field.clientHeight));
    }
    this.field.scrollTop = top;
    this.top = this.field.scrollTop;
  }

  // By the user, who sees it happen.
  wrote(edit) {
    const {letter, part, caret} = this.known;
    this.known = {letter: moved(letter, edit, true), part, caret: caret && moved(caret, edit, true)};
  }

  // Others write, perhaps above: change() makes the edit, and what shows stays where it is on the screen.
  keep(edit, change) {
    const {letter} = this.place;
    this.wrote(edit);
    change();
    if (this.known.letter !== letter || this.known.caret !== undefined || this.hasScrolled)
      this.show(this.known);
  }

  #copyText() {
    const {copy, field} = this;
    copy.style.width = `${field.clientWidth}px`;
    const text = `${field.value}\u200b`; // the last line may be empty
    if (copy.firstChild.data !== text)
      copy.firstChild.data = text;
  }

  // Its edges, from the upper edge of all that the field scrolls.
  #lineOf(letter) {
    const text = this.copy.firstChild;
    const place = Math.min(Math.max(0, Math.floor(letter) || 0), text.length - 1);
    const range = document.createRange();
    range.setStart(text, place);
    range.setEnd(text, place + 1);
    const {top, bottom, height} = range.getClientRects()[0];
    const {top: origin} = this.copy.getBoundingClientRect();
    return {top: top - origin, bottom: bottom - origin, height};
  }
}
