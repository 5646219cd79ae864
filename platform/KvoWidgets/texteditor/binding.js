import {MostLetters} from './sharedtext';

// Keeps an editor and a shared text the same.

const Shared = 'shared'; // origin of changes that come from the shared text
const LongDelta = 1000; // steps: the whole text is quicker

const isFirstHalf = code => code >= 0xd800 && code < 0xdc00;
const isSecondHalf = code => code >= 0xdc00 && code < 0xe000;
const splitsLetter = (line, ch) => isFirstHalf(line.charCodeAt(ch - 1)) && isSecondHalf(line.charCodeAt(ch));
const hasHalves = text => /[\ud800-\udfff]/.test(text);

// Keyboards may replace half of an emoji, which nobody could send.
function takeWholeLetters(editor, change) {
    let {from, to, text} = change;
    const first = editor.getLine(from.line);
    const last = editor.getLine(to.line);
    if (!splitsLetter(first, from.ch) && !splitsLetter(last, to.ch) && !text.some(hasHalves))
        return; // nearly always
    text = text.join('\n');
    if (splitsLetter(first, from.ch)) {
        from = {line: from.line, ch: from.ch - 1};
        text = first[from.ch] + text;
    }
    if (splitsLetter(last, to.ch)) {
        text += last[to.ch];
        to = {line: to.line, ch: to.ch + 1};
    }
    change.update(from, to, text.replace(/\p{Surrogate}/gu, '').split('\n'));
}

export default class Binding {
    constructor(editor, shared) {
        this.editor = editor;
        this.shared = shared;
        this.edits = [];
        // The place of a change is known before it, and all of an operation have happened when the first is
        // told of. The editor paints after that.
        editor.on('beforeChange', (_, change) => {
            if (change.origin === Shared)
                return;
            takeWholeLetters(editor, change);
            const added = change.text.reduce((sum, line) => sum + line.length, 0);
            if (added && shared.text.length + added > MostLetters) {
                change.cancel();
                return;
            }
            const from = editor.indexFromPos(change.from);
            const length = editor.getRange(change.from, change.to).length;
            this.edits.push({from, length, text: change.text.join('\n')});
        });
        editor.on('change', () => {
            const edits = this.edits;
            this.edits = [];
            if (edits.length)
                shared.edit(edits);
        });
    }

    // delta: null when it is another text. isWritten: just now, by another. Returns the place of the last change.
    apply(delta, isWritten) {
        return this.editor.operation(() =>
            delta ? this.#change(delta, isWritten) : this.#replace(this.shared.toString()));
    }

    // A caret goes along with what another writes there, so that its user doesn't begin in the middle of a word. At
    // the end of his own word it stays. A selection keeps its letters.
    #change(delta, isWritten) {
        const {editor} = this;
        const places = editor.listSelections().map(({anchor, head}) =>
            [editor.indexFromPos(anchor), editor.indexFromPos(head)]);
        const isLong = delta.length > LongDelta;
        if (isLong)
            this.#replace(this.shared.toString());
        let staysBefore = isLong;
        let index = 0;
        const shift = (length, from) => places.forEach(pair => {
            const isCaret = pair[0] === pair[1];
            const end = Math.max(...pair);
            pair.forEach((place, i) => {
                const stays = place === from && length > 0
                    && (isCaret ? !isWritten || this.shared.goesOnAt(from) : place === end);
                staysBefore = staysBefore || stays;
                if (place >= from && !stays)
                    pair[i] = Math.max(from, place + length);
            });
        });
        for (const {retain, insert, delete: removed} of delta) {
            const replace = (length, text) => isLong || editor.replaceRange(
                text, editor.posFromIndex(index), editor.posFromIndex(index + length), Shared);
            if (retain) {
                index += retain;
            } else if (removed) {
                replace(removed, '');
                shift(-removed, index);
            } else {
                replace(0, insert);
                shift(insert.length, index);
                index += insert.length;
            }
        }
        if (staysBefore) {
            editor.setSelections(places.map(([anchor, head]) =>
                ({anchor: editor.posFromIndex(anchor), head: editor.posFromIndex(head)})), null, {scroll: false});
        }
        return index;
    }

    // Only what differs: the rest keeps its place on the screen.
    #replace(text) {
        const {editor} = this;
        const present = editor.getValue();
        if (!present)
            return this.#change([{insert: text}], false); // who writes begins before it
        const shorter = Math.min(text.length, present.length);
        let start = 0, end = 0;
        while (start < shorter && text[start] === present[start])
            ++start;
        while (end < shorter - start && text[text.length - 1 - end] === present[present.length - 1 - end])
            ++end;
        if (text !== present) {
            editor.replaceRange(text.slice(start, text.length - end), editor.posFromIndex(start),
                editor.posFromIndex(present.length - end), Shared);
        }
        return start;
    }
}
