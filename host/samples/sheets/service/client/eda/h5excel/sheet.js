// A sheet that several people look at. window.nativeBridge carries its status between them: what was changed in the
// cells of the file, the selected cell, and how far the sheet is scrolled. Each status has the whole sheet, and several
// may write at once: so every change has an age, and each cell shows its newest one.
'use strict';

const StayMs = 10000; // a sheet scrolls to where others are once its user has touched nothing for so long
const NoticeMs = 60000;
const MostRows = 1000;
const CellType = 'application/x-sheet-cell'; // on the clipboard: the cell from which the text was copied
const ColumnWidth = 84;

const add = (parent, name, text = '') => {
  const element = document.createElement(name);
  element.textContent = text;
  parent.append(element);
  return element;
};

class Sheet {
  // cells: the file's texts by name. columns: [{width, decimals}, …], each may be 0. report() is called when the user
  // has changed something, tell() when that may not wait.
  constructor(cells, styles, columns, {report, tell}) {
    this.file = cells;
    this.changes = {};
    this.ages = {}; // of the changes: a new one is higher than all that its writer knows
    this.writer = Math.random(); // tells its own status from the others'
    this.untold = new Set(); // cells written here that no status of the others has yet
    this.input = null; // in which the user writes: over the cell or above the sheet
    this.written = ''; // the cell
    this.before = ''; // its text when the user began
    this.left = ''; // the cell in which the user wrote when the whole page lost the keys
    this.replaced = {}; // by the user's texts: what stood there before
    this.done = []; // by the user, the last change at the end
    this.firstColumn = undefined; // of the row that the user goes through by Tab: Enter leads back to it
    this.lastUsed = -StayMs;
    this.columns = columns;
    this.report = report;
    this.tell = tell;
    this.selected = 'A1'; // the user's next text goes here
    this.hasChosen = false; // else it is the cell that the others have chosen
    this.own = ''; // the cell to which a user comes back who only watches now
    this.pointed = 'A1'; // by the others
    this.scrolledTo = [0, 0];
    this.scroller = document.querySelector('main');
    this.content = document.getElementById('content');
    this.field = document.getElementById('field'); // over the selected cell, unseen until the user writes in it
    this.elements = {};
    this.pen = document.createElement('canvas').getContext('2d'); // measures texts
    this.build(Math.max(26, columns.length), styles);
    this.recalculate();
    this.select('A1');
    this.listen();
  }

  build(columns, styles) {
    const table = document.querySelector('table');
    const group = add(table, 'colgroup');
    const head = add(add(table, 'thead'), 'tr');
    add(group, 'col').style.width = '46px';
    add(head, 'th');
    for (let column = 0; column < columns; ++column) {
      add(group, 'col').style.width = this.widthOf(column) + 'px';
      add(head, 'th', columnName(column));
    }
    this.body = add(table, 'tbody');
    this.addRowsFor(['A100', ...Object.keys(this.file)], Infinity);
    for (const name of Object.keys(styles).filter(styled => this.elements[styled]))
      this.elements[name].classList.add('strong');
  }

  // As far down as somebody writes: a pasted table may be longer than the sheet.
  addRowsFor(names, most = MostRows) {
    const columns = document.querySelectorAll('col').length - 1;
    const last = names.reduce((row, name) => Math.max(row, (/^[A-Z]{1,3}(\d{1,6})$/.exec(name) || [])[1] || 0), 0);
    for (let row = this.body.rows.length + 1; row <= Math.min(last, most); ++row) {
      const line = add(this.body, 'tr');
      add(line, 'th', row);
      for (let column = 0; column < columns; ++column) {
        const name = columnName(column) + row;
        const cell = add(line, 'td');
        cell.dataset.name = name;
        cell.dir = 'auto';
        this.elements[name] = cell;
      }
    }
  }

  widthOf(column) {
    return (this.columns[column] || {}).width || ColumnWidth;
  }

  // --- Values

  text(name) {
    return (has(this.changes, name) ? this.changes[name] : this.file[name]) || '';
  }

  value(name) {
    if (this.values.has(name)) {
      const value = this.values.get(name);
      if (value instanceof FormulaError)
        throw value;
      return value;
    }
    this.values.set(name, new FormulaError('#CYCLE!')); // until it is known
    const text = this.text(name);
    let value = text;
    try {
      if (text.startsWith('='))
        value = new FormulaReader(text.slice(1), other => this.value(other)).value();
      else if (!Number.isNaN(readNumber(text)))
        value = readNumber(text);
    } catch (error) {
      value = error instanceof FormulaError ? error : new FormulaError('#ERROR!');
    }
    this.values.set(name, value);
    if (value instanceof FormulaError)
      throw value;
    return value;
  }

  recalculate() {
    this.values = new Map();
    for (const [name, element] of Object.entries(this.elements)) {
      let value = '';
      let wrong = false;
      if (this.text(name)) {
        try {
          value = this.value(name);
        } catch (error) {
          value = error.message;
          wrong = true;
        }
      }
      const isNumber = typeof value === 'number';
      const shown = isNumber ? this.numberText(value, name) : String(value);
      if (element.textContent !== shown)
        element.textContent = shown;
      element.classList.toggle('number', isNumber);
      element.classList.toggle('wrong', wrong);
    }
    this.letTextsGoOn();
  }

  // Over the empty cells beside them.
  letTextsGoOn() {
    let room = 0;
    for (const [name, element] of Object.entries(this.elements).reverse()) {
      if (!element.nextElementSibling)
        room = 0;
      if (element.textContent)
        element.style.clipPath = `inset(0 -${room}px 0 0)`;
      room = element.textContent ? 0 : room + this.widthOf(placeOf(name).column);
    }
  }

  // Rounded, or as 1.5e+11, where the cell has no room for all: cut short, it would read as another number.
  numberText(value, name) {
    const {column} = placeOf(name);
    const {decimals = 0} = this.columns[column] || {};
    const room = this.widthOf(column) - 13; // padding and border
    let text = decimals ? value.toFixed(decimals) : toText(value);
    const widestDigit = 10;
    if (text.length * widestDigit <= room)
        return text; // most are: to measure takes long
    this.pen.font = getComputedStyle(this.elements[name]).font;
    for (let digits = 15; digits > 0 && this.pen.measureText(text).width > room; --digits) {
      text = value.toPrecision(digits);
      text = text.includes('e') ? text.replace(/\.?0+e/, 'e') : String(Number(text));
    }
    return text;
  }

  // --- The user

  listen() {
    this.scroller.addEventListener('scroll', () => {
      const now = [this.scroller.scrollLeft, this.scroller.scrollTop].map(Math.round);
      if (String(now) === String(this.scrolledTo))
        return;
      this.scrolledTo = now;
      this.report();
    });
    this.scroller.addEventListener('mousedown', event => {
      const cell = event.target.closest('td') && document.elementsFromPoint(event.clientX, event.clientY).find(element =>
        element.tagName === 'TD' && element.getBoundingClientRect().right > event.clientX); // a text may go on over it
      if (!cell)
        return;
      event.preventDefault();
      this.choose(cell.dataset.name);
    });
    this.scroller.addEventListener('dblclick', event => event.target.closest('td') && this.edit());
    this.content.addEventListener('focus', () => this.begin(this.content));
    this.field.addEventListener('compositionstart', () => this.begin(this.field));
    this.field.addEventListener('input', () => this.begin(this.field));
    for (const action of ['copy', 'cut'])
      this.field.addEventListener(action, event => {
        if (this.input)
          return;
        event.clipboardData.setData('text/plain', this.text(this.selected));
        if (action === 'copy')
          event.clipboardData.setData(CellType, this.selected);
        else if (!this.field.readOnly)
          this.change(this.selected, '');
        event.preventDefault();
      });
    this.field.addEventListener('paste', event => {
      const from = event.clipboardData.getData(CellType);
      const text = event.clipboardData.getData('text/plain');
      if (this.input || this.field.readOnly || !(from || text))
        return;
      this.reveal(this.selected);
      if (from)
        this.change(this.selected, movedFormula(text, from, this.selected));
      else
        this.fill(text);
      event.preventDefault();
    });
    for (const input of [this.content, this.field])
      input.addEventListener('blur', () => {
        const isPageLeft = document.activeElement === this.field; // else the user has pressed elsewhere in it
        this.left = isPageLeft && this.input ? this.written : '';
        this.end(true);
      });
    this.field.addEventListener('focus', () => this.writeOn());
    window.addEventListener('focus', () => document.activeElement === document.body && this.takeKeys());
    // A window that opens behind others has its size only after it has heard of the class.
    window.addEventListener('resize', () => {
      this.select(this.selected); // its cell has moved
      if (this.followed)
        this.follow(this.followed);
    });
    document.addEventListener('keydown', event => this.onKey(event));
    for (const event of ['keydown', 'mousedown', 'wheel'])
      document.addEventListener(event, () => { this.lastUsed = performance.now(); }, true);
  }

  onKey(event) {
    const steps = {ArrowUp: [0, -1], ArrowDown: [0, 1], ArrowLeft: [-1, 0], ArrowRight: [1, 0], Enter: [0, 1],
      Tab: [event.shiftKey ? -1 : 1, 0]};
    const ends = event.key === 'Enter' || event.key === 'Tab';
    if (document.activeElement === document.body)
      this.takeKeys();
    if (event.ctrlKey && event.key === 'z' && !this.input) {
      this.undo();
      event.preventDefault();
      return;
    }
    if (event.isComposing || event.ctrlKey || event.altKey || event.metaKey)
      return;
    if (event.key === 'Escape') {
      if (!this.input)
        return;
      this.end(false);
      this.takeKeys();
    } else if (steps[event.key] && (!this.input || ends)) {
      this.end(true);
      const {column} = placeOf(this.selected);
      const first = ends ? this.firstColumn ?? column : column;
      const [right, down] = steps[event.key];
      this.step(event.key === 'Enter' ? first - column : right, down);
      this.firstColumn = event.key === 'Tab' ? first : undefined;
    } else if (this.input || this.content.readOnly) {
      return;
    } else if (event.key === 'F2') {
      this.edit();
    } else if (event.key === 'Delete' || event.key === 'Backspace') {
      this.reveal(this.selected);
      this.change(this.selected, '');
    } else {
      return;
    }
    event.preventDefault();
  }

  // The empty field has all keys, from the first on: accents and input methods begin before there is a letter.
  takeKeys() {
    this.field.focus({preventScroll: true});
  }

  step(columns, rows) {
    const {column, row} = placeOf(this.selected);
    const next = columnName(Math.max(0, column + columns)) + Math.max(1, row + rows + 1);
    this.choose(this.elements[next] ? next : this.selected);
  }

  choose(name) {
    this.end(true);
    this.left = '';
    this.own = '';
    this.firstColumn = undefined;
    this.takeKeys();
    this.hasChosen = true;
    if (name === this.selected)
      return;
    this.select(name);
    this.reveal(name);
    this.report();
  }

  edit() {
    this.field.value = this.text(this.selected);
    this.begin(this.field);
  }

  begin(input) {
    if (this.input === input || input.readOnly)
      return;
    this.open(input);
    this.reveal(this.written);
    this.report(); // where somebody writes
  }

  open(input) {
    this.input = input;
    this.written = this.selected;
    this.before = this.text(this.written);
    this.hasChosen = true;
    this.field.classList.toggle('written', input === this.field);
  }

  // After a question or another program the user goes on in the cell: else the next letter would replace its text. Who
  // may write again does so in his own cell, and not in that of the others.
  writeOn() {
    if (this.own) {
      this.hasChosen = true;
      this.select(this.own);
      this.own = '';
    }
    if (this.left !== this.selected)
      return;
    this.left = '';
    this.field.value = this.text(this.selected);
    this.open(this.field);
  }

  // A text that was only looked at isn't written back: others may have changed it meanwhile.
  end(keep) {
    const {input} = this;
    if (!input)
      return;
    this.input = null;
    this.field.classList.remove('written');
    if (keep && input.value !== this.before)
      this.change(this.written, input.value, this.before);
    this.select(this.selected);
  }

  // Of what nobody has changed since.
  undo() {
    if (!this.done.length)
      return;
    const last = this.done.pop().filter(({name, text}) => this.text(name) === text);
    if (!last.length) {
      this.undo();
      return;
    }
    this.set(last.map(({name, before}) => [name, before]));
    this.choose(last[0].name);
  }

  change(name, text, seen) {
    this.changeAll([[name, text]], seen);
  }

  // From the selected cell on, with a row for each line and a column after each tab.
  fill(text) {
    const {column, row} = placeOf(this.selected);
    const lines = text.replace(/\r?\n$/, '').split(/\r?\n/);
    const texts = lines.flatMap((line, down) => line.split('\t').map((part, right) => (
      [columnName(column + right) + (row + down + 1), part])));
    this.addRowsFor(texts.map(([name]) => name));
    const left = texts.filter(([name, part]) => part && !this.elements[name]);
    if (left.length)
      this.say(`This sheet has no room for all of it. The first text that is missing is: ${left[0][1]}`, 'OK', () => {});
    this.changeAll(texts);
  }

  // texts: [[name, text], …]
  changeAll(texts, seen) {
    const changed = texts.filter(([name, text]) => this.elements[name] && text !== this.text(name));
    if (!changed.length)
      return;
    this.done.push(changed.map(([name, text]) => ({name, text, before: this.text(name)})));
    this.set(changed, seen);
  }

  set(texts, seen) {
    let age = Math.max(0, ...Object.values(this.ages));
    for (const [name, text] of texts) {
      if (!has(this.replaced, name))
        this.replaced[name] = seen === undefined ? this.text(name) : seen;
      this.changes[name] = text;
      this.ages[name] = ++age;
      this.untold.add(name);
    }
    this.recalculate();
    this.select(this.selected);
    this.tell();
  }

  // --- What is shown

  select(name) {
    const cell = this.elements[name];
    this.mark('selected', name);
    document.getElementById('place').textContent = name;
    Object.assign(this.field.style, {left: `${cell.offsetLeft}px`, top: `${cell.offsetTop}px`,
      width: `${cell.offsetWidth}px`, height: `${cell.offsetHeight}px`});
    if (this.input !== this.content)
      this.content.value = this.text(name);
    if (this.input !== this.field)
      this.field.value = '';
  }

  // Each of these names one cell.
  mark(what, name) {
    this.elements[this[what]].classList.remove(what);
    this[what] = name;
    this.elements[name].classList.add(what);
  }

  // Where to scroll to so that the whole cell shows.
  placeToShow(name) {
    const cell = this.elements[name];
    const {scroller} = this;
    const head = document.querySelector('thead th');
    const left = cell.offsetLeft - head.offsetWidth;
    const top = cell.offsetTop - head.offsetHeight;
    const right = cell.offsetLeft + cell.offsetWidth - scroller.clientWidth;
    const bottom = cell.offsetTop + cell.offsetHeight - scroller.clientHeight;
    return [Math.min(left, Math.max(right, scroller.scrollLeft)), Math.min(top, Math.max(bottom, scroller.scrollTop))];
  }

  reveal(name) {
    this.scrollTo(...this.placeToShow(name));
  }

  scrollTo(left, top) {
    this.scroller.scrollTo(left, top);
    this.scrolledTo = [this.scroller.scrollLeft, this.scroller.scrollTop].map(Math.round);
  }

  isInView(name) {
    const [left, top] = this.placeToShow(name);
    return Math.abs(left - this.scroller.scrollLeft) < 1 && Math.abs(top - this.scroller.scrollTop) < 1;
  }

  status() {
    return {writer: this.writer, changes: this.changes, ages: this.ages, replaced: this.replaced, selected: this.selected, scrolledTo: this.scrolledTo,
      showsSelected: this.isInView(this.selected)};
  }

  // From another member's sheet, which may be of a newer kind or nonsense.
  apply({writer, changes, ages, replaced, ...view}) {
    this.addRowsFor(Object.keys(changes || {}));
    const theirs = this.readChanges(changes, ages);
    let hasTaken = false;
    for (const [name, {text, age}] of theirs) {
      const isNewer = age > (this.ages[name] || 0) || (age === (this.ages[name] || 0) && text > this.text(name));
      if (isNewer || !has(this.changes, name)) {
        const own = has(this.replaced, name) && this.changes[name];
        if (own && own !== text && has(replaced || {}, name) && replaced[name] !== own)
          this.offerBack(name, own);
        this.take(name, text, age);
        hasTaken = true;
      }
      if (this.changes[name] === text && writer !== this.writer)
        this.untold.delete(name);
    }
    if (Object.keys(this.changes).some(name => !theirs.has(name) || theirs.get(name).text !== this.changes[name]))
      setTimeout(this.report, 100 + 200 * Math.random()); // what a page says while it is told something counts for nothing
    if (hasTaken) // others may only scroll, at each frame
      this.recalculate();
    this.select(this.selected);
    this.follow(view);
  }

  // A user who has chosen a cell keeps it, else the next text would go into another one's. The sheet scrolls to where
  // the others are only after a while, unless they have come here.
  follow(view) {
    const {selected, scrolledTo, showsSelected} = view;
    this.followed = view; // null once the user has gone elsewhere
    clearTimeout(this.following);
    this.mark('pointed', this.elements[selected] ? selected : this.pointed);
    if (!this.hasChosen)
      this.select(this.pointed);
    const left = this.input ? StayMs : this.lastUsed + StayMs - performance.now();
    if (left > 0) {
      this.following = setTimeout(() => this.follow(view), left);
      return;
    }
    if (Array.isArray(scrolledTo))
      this.scrollTo(Number(scrolledTo[0]) || 0, Number(scrolledTo[1]) || 0);
    if (showsSelected)
      this.reveal(this.pointed); // a smaller window shows less
  }

  readChanges(changes, ages) {
    return new Map(Object.entries(changes || {})
      .filter(([name, text]) => this.elements[name] && typeof text === 'string')
      .map(([name, text]) => [name, {text, age: Number.isSafeInteger((ages || {})[name]) ? ages[name] : 0}]));
  }

  // Two have written in one cell, and the other one hadn't seen this text.
  offerBack(name, text) {
    this.say(`Somebody else has written in ${name}, too. Yours was: ${text}`, 'Put mine back', () => {
      this.change(name, text);
      this.choose(name);
    });
  }

  // Until the user has worked in the sheet for a while: it may be covered, or he looks elsewhere.
  say(text, answer, act) {
    const line = add(document.querySelector('aside'), 'p', text);
    const button = add(line, 'button', answer);
    button.onclick = () => {
      line.remove();
      act();
    };
    const StepMs = 1000;
    let left = NoticeMs;
    const passing = setInterval(() => {
      left -= document.hasFocus() ? StepMs : 0;
      if (left > 0 && line.isConnected)
        return;
      clearInterval(passing);
      line.remove();
    }, StepMs);
  }

  take(name, text, age) {
    delete this.replaced[name];
    this.changes[name] = text;
    this.ages[name] = age;
  }

  // The class goes on without what was written here and has reached nobody.
  giveWay({writer, changes, ages}) {
    this.end(false);
    this.left = '';
    if (this.hasChosen)
      this.own = this.selected;
    this.hasChosen = false; // the user only watches
    this.select(this.pointed);
    if (!this.untold.size)
      return;
    const theirs = this.readChanges(changes, ages);
    for (const name of this.untold) {
      delete this.changes[name];
      delete this.ages[name];
      if (theirs.has(name))
        this.take(name, theirs.get(name).text, theirs.get(name).age);
    }
    if (writer !== this.writer)
      this.untold.clear();
    this.recalculate();
    this.select(this.selected);
  }
}

async function openSheet(address, isReadOnly) {
  const answer = await fetch(address);
  if (!answer.ok)
    throw new Error(`${address}: ${answer.status}`);
  const file = new DOMParser().parseFromString(await answer.text(), 'text/html');
  const cells = {};
  const styles = {};
  [...file.querySelectorAll('tr')].forEach((line, row) => [...line.cells].forEach((cell, column) => {
    const name = columnName(column) + (row + 1);
    if (cell.textContent)
      cells[name] = cell.textContent;
    if (cell.tagName === 'TH')
      styles[name] = 'strong';
  }));
  const columns = [...file.querySelectorAll('col')].map(column => (
    {width: Number(column.getAttribute('width')), decimals: Number(column.dataset.decimals || 0)}));

  // What happens within a frame goes out as one, but for texts: the user may lose the authority meanwhile.
  let isReported = false;
  let last = ''; // status that came, since this sheet has told anything
  const tell = () => {
    last = '';
    sheet.followed = null;
    clearTimeout(sheet.following);
    nativeBridge.onSendStatus(JSON.stringify(sheet.status()));
  };
  const report = () => {
    if (isReported)
      return;
    isReported = true;
    requestAnimationFrame(() => {
      isReported = false;
      tell();
    });
  };
  const sheet = new Sheet(cells, styles, columns, {report, tell});
  window.sheet = sheet;
  sheet.content.readOnly = sheet.field.readOnly = isReadOnly;
  if (isReadOnly)
    document.getElementById('note').textContent = 'Open it in a class to write in it. Changes can\'t be saved.';
  nativeBridge.signalSetHtmlStatus.connect(status => {
    if (status === last)
      sheet.giveWay(JSON.parse(status));
    else
      sheet.apply(JSON.parse(status));
    last = status;
  });
  nativeBridge.loadHtmlFinished();
  sheet.takeKeys();
}
