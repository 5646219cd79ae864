import * as Y from 'yjs';
import {fromText, toText} from './bytes';

const Name = 'text'; // of the text in its document
const Local = 'local'; // origin of what is written here
const Afresh = 'afresh'; // the whole text again: the editor hears of it once it is there
export const MostLetters = 4 * 1024 * 1024; // nobody writes more
const SpareBytes = 1024 * 1024;
const UndoPauseMs = 500;

// Every letter has the number of its writer. Members have 32 bits; the file's first text has a larger one,
// made from the text itself, so that two who load a file at the same moment have it once.
//
// Of letters that are written at the same place at once, those with the smaller number come first. So each
// member has two numbers. New words behind another member's letter get the larger one: that member's word
// goes on before them.
const Beginning = 2 ** 31;
const FirstOfFiles = 2 ** 32;

function fileNumber(text) {
    let high = 0xdeadbeef, low = 0x41c6ce57;
    for (let i = 0; i < text.length; ++i) {
        const letter = text.charCodeAt(i);
        high = Math.imul(high ^ letter, 2654435761);
        low = Math.imul(low ^ letter, 1597334677);
    }
    high = Math.imul(high ^ (high >>> 16), 2246822507) ^ Math.imul(low ^ (low >>> 13), 3266489909);
    low = Math.imul(low ^ (low >>> 16), 2246822507) ^ Math.imul(high ^ (high >>> 13), 3266489909);
    return FirstOfFiles * (1 + (high & 0xfffff)) + (low >>> 0);
}

const isFile = number => number === 0 || (Number.isSafeInteger(number) && number >= FirstOfFiles);

// Else it stands for letters that are still to come.
const isPresent = struct => struct instanceof Y.Item || struct instanceof Y.GC;

function isLetters(struct) {
    if (!(struct instanceof Y.Item))
        return true;
    const isText = struct.content instanceof Y.ContentString || struct.content instanceof Y.ContentDeleted;
    // Its place is beside another letter, or in the empty text.
    return isText && struct.parentSub === null && (struct.parent === null || struct.parent === Name);
}

// One text that several members write in at once. Each one's states and steps go to the others, where order,
// doubles and gaps don't matter: the same letters make the same text.
export default class SharedText {
    // onStep(update) of what is written here. onChanged(delta, author) of what others write or is undone; null:
    // it is another text.
    constructor(uid, {onStep, onChanged}) {
        this.uid = uid;
        this.onStep = onStep;
        this.onChanged = onChanged;
        this.file = null; // number of the file's first text, 0 when that was empty; null: nothing is known yet
        this.form = {};
        this.owners = {}; // the member, by number
        this.followsNext = false;
        this.#begin();
    }

    get isOpen() {
        return this.file !== null;
    }

    get isUntouched() {
        return this.doc.store.clients.size === 0;
    }

    toString() {
        return this.text.toString();
    }

    open(text, form) {
        this.file = text ? fileNumber(text) : 0;
        this.form = form;
        this.#begin(text);
    }

    // --- Letters, which all members know by the same name. Null: the beginning of the text

    letterBefore(place) {
        return Y.createRelativePositionFromTypeIndex(this.text, place, -1).item;
    }

    // Where it was, if it has been deleted. Null: it isn't here.
    placeAfter(letter) {
        if (!letter)
            return 0;
        const place = Y.createRelativePositionFromJSON({item: letter, assoc: -1});
        const found = Y.createAbsolutePositionFromRelativePosition(place, this.doc);
        return found && found.index;
    }

    // --- Written here

    // Whether the letter before this place is one's own.
    goesOnAt(place) {
        const letter = this.letterBefore(place);
        return Boolean(letter) && this.owners[letter.client] === this.uid;
    }

    // edits: in order, each {from, length, text}.
    edit(edits) {
        this.#tell(() => this.doc.transact(() => {
            for (const {from, length, text} of edits) {
                if (length)
                    this.text.delete(from, length);
                if (text)
                    this.#insertAs(this.doc.clientID + (this.goesOnAt(from) ? 0 : Beginning), from, text);
            }
        }, Local));
    }

    undo() {
        this.#tell(() => this.history.undo());
    }

    redo() {
        this.#tell(() => this.history.redo());
    }

    // While nobody listens, what others write isn't made into steps once more.
    #tell(change) {
        const {doc} = this;
        doc.on('update', this.onStep);
        try {
            change();
        } finally {
            doc.off('update', this.onStep);
        }
    }

    // --- States and steps

    // isKnown: members who have all steps of this writer need nothing of this state.
    state(isKnown) {
        let update = Y.encodeStateAsUpdate(this.doc);
        if (update.length > SpareBytes + 4 * this.text.length) { // with much that can be undone here only
            const fresh = new Y.Doc();
            Y.applyUpdate(fresh, update);
            update = Y.encodeStateAsUpdate(fresh);
        }
        return {file: this.file, form: this.form, owners: this.owners, writer: this.doc.clientID,
            steps: isKnown ? this.steps : undefined, update: toText(update)};
    }

    step(update) {
        return {file: this.file, writer: this.doc.clientID, number: ++this.steps, update: toText(update)};
    }

    // Both return whether the others' word counts. A step holds letters of its sender's own, and rubs out only
    // what is there: else it could take away what others will write one day.
    takeStep({file, writer, number, update}, sender, author) {
        const bytes = fromText(update);
        const {structs, ds} = Y.decodeUpdate(bytes);
        const isOwn = number => number < FirstOfFiles && (this.owners[number] || sender) === sender;
        if (this.#isOtherFile(file) || !structs.every(struct => isLetters(struct) && isOwn(struct.id.client))
            || !this.#isThere(ds, structs) || !this.#hasRoomFor(structs))
            return false;
        for (const struct of structs)
            this.owners[struct.id.client] = sender;
        Y.applyUpdate(this.doc, bytes, {author});
        const heard = `${sender} ${writer}`;
        if (this.heard[heard] === number - 1)
            this.heard[heard] = number;
        return true;
    }

    // Of two versions of a file that are opened at once, all keep the one with the smaller number. A member
    // who comes back takes the class's.
    takeState({file, form, owners, writer, steps, update}, sender, comesBack) {
        const heard = `${sender} ${writer}`;
        if (this.heard[heard] >= steps && file === this.file && !this.followsNext)
            return true;

        const bytes = fromText(update);
        const {structs, ds} = Y.decodeUpdate(bytes);
        if (!isFile(file) || !structs.every(isLetters) || !this.#isThere(ds, structs) || !this.#hasRoomFor(structs))
            return false;

        const isOther = this.#isOtherFile(file);
        const startsAfresh = this.followsNext || (isOther && (comesBack || file < this.file));
        if (isOther && !startsAfresh)
            return false;
        const own = [this.doc.clientID, this.doc.clientID + Beginning];
        const isTaken = structs.some(({id, length}) =>
            own.includes(id.client) && id.clock + length > Y.getState(this.doc.store, id.client));
        if (isTaken && !startsAfresh) { // somebody else writes under this number: take a new one
            this.#takeNumbers();
            return false;
        }

        if (startsAfresh)
            this.#begin();
        if (startsAfresh || !this.file) {
            this.file = file;
            this.form = {...form};
        }
        this.owners = {...owners, ...this.owners};
        Y.applyUpdate(this.doc, bytes, startsAfresh ? Afresh : null);
        this.heard[heard] = steps;
        if (startsAfresh)
            this.onChanged(null);
        return true;
    }

    #takeNumbers() {
        const number = new Y.Doc().clientID % Beginning;
        this.doc.clientID = number;
        this.owners[number] = this.owners[number + Beginning] = this.uid;
    }

    #insertAs(number, place, text) {
        const own = this.doc.clientID;
        this.doc.clientID = number;
        this.text.insert(place, text);
        this.doc.clientID = own;
    }

    #hasRoomFor(structs) {
        const letters = structs.reduce((sum, {content, length}) =>
            sum + (content instanceof Y.ContentString ? length : 0), 0);
        return letters <= 2 * MostLetters; // several may have filled it at once
    }

    #isOtherFile(file) {
        return Boolean(file && this.file && file !== this.file);
    }

    #isThere(ds, structs) {
        const ends = new Map();
        for (const {id, length} of structs.filter(isPresent))
            ends.set(id.client, Math.max(ends.get(id.client) || 0, id.clock + length));
        const endOf = number => Math.max(ends.get(number) || 0, Y.getState(this.doc.store, number));
        return [...ds.clients].every(([number, ranges]) =>
            ranges.every(({clock, len}) => clock + len <= endOf(number)));
    }

    #begin(fileText = '') {
        if (this.doc)
            this.doc.destroy();
        this.followsNext = false;
        this.doc = new Y.Doc();
        this.text = this.doc.getText(Name);
        if (fileText)
            this.#insertAs(this.file, 0, fileText);
        this.owners = {};
        this.#takeNumbers();
        this.steps = 0; // sent
        this.heard = {}; // the number of steps without a gap, by sender and writer
        this.history = new Y.UndoManager(this.text, {trackedOrigins: new Set([Local]),
            captureTimeout: UndoPauseMs});
        this.text.observe((event, transaction) => {
            if (transaction.origin !== Local && transaction.origin !== Afresh)
                this.onChanged(event.delta, transaction.origin && transaction.origin.author);
        });
    }
}
