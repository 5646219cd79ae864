import {languageOf, modeOf} from './languages';

const ScrollMs = 100;
const PointingMs = 500; // not with each letter
const WritingMs = 10000; // a writer stays at that place for so long, also to look something up
const LeadMs = 10000; // the class looks at one writer at a time
const MostLooks = 5; // rows are measured once they are in view: until then their height is a guess

// What a class sees of a text beside its letters: the language, and the place while it scrolls together. Each window
// wraps the text at its own width, so a place is told by letters: {letter, part, caret}. The uppermost row begins after
// that letter, the part of its height is out of sight, and the caret has to be in view, too, if there is one.
export default class SharedView {
    // onStep(step, comesBack), onLanguage(name), onSynced(on): the last two not for what is set here.
    constructor(editor, shared, {onStep, onLanguage, onSynced}) {
        Object.assign(this, {editor, shared, onStep, onLanguage, onSynced});
        this.language = '';
        this.isSynced = true;
        this.known = {letter: null, part: 0};
        this.caret = undefined; // of who leads, as the others have heard last
        this.top = 0; // where the editor is scrolled to there
        this.hasScrolled = false; // the user, since the others have heard
        this.hasPointed = false; // to a place in the text, likewise
        this.lastWritten = -WritingMs;
        this.lastLed = -LeadMs; // by others
        this.following = 0; // a timer, while the class looks at another place
        this.timer = 0;
        editor.on('scroll', () => this.#onScroll());
        for (const event of ['mouseup', 'keyup'])
            editor.getWrapperElement().addEventListener(event, () => this.#point());
        window.addEventListener('resize', () => {
            editor.refresh();
            this.#showPlace(this.known);
        });
    }

    get state() {
        return {language: this.language, isSynced: this.isSynced, ...this.known, caret: this.caret};
    }

    show({language, isSynced, letter, part, caret}) {
        if (typeof language === 'string')
            this.#showLanguage(language);
        if (typeof isSynced === 'boolean' && isSynced !== this.isSynced) {
            this.isSynced = isSynced;
            this.onSynced(isSynced);
        }
        if (!Number.isFinite(part))
            return;
        this.#stopFollowing();
        if (!this.isSynced)
            return;
        this.lastLed = performance.now();
        const follow = () => {
            this.following = 0;
            this.caret = caret;
            this.#showPlace({letter, part, caret});
        };
        const pause = this.lastWritten + WritingMs - this.lastLed;
        if (pause > 0)
            this.following = setTimeout(follow, pause);
        else
            follow();
    }

    // Others write, perhaps above: what shows stays where it is on the screen.
    keep(change) {
        const isScrolling = this.editor.getScrollInfo().top !== this.top;
        const result = change();
        if (!isScrolling)
            this.#showPlace(this.known);
        return result;
    }

    wrote() {
        this.lastWritten = performance.now();
        this.#point();
    }

    showLanguageOf(suffix) {
        this.#showLanguage(languageOf(suffix));
    }

    // These come back to the sender too, so that all heed the same when two members say it at once.
    setLanguage(language) {
        this.#showLanguage(language);
        this.onStep({language}, true);
    }

    setSynced(isSynced) {
        this.isSynced = isSynced;
        this.onStep({isSynced, ...this.known}, true);
    }

    // --- The place

    #onScroll() {
        const {top} = this.editor.getScrollInfo();
        const known = this.#topOf(this.known);
        this.top = top;
        if (known !== null && Math.abs(top - known) < this.editor.defaultTextHeight() / 4)
            return;
        const place = this.editor.coordsChar({left: 0, top}, 'local');
        const row = this.editor.charCoords(place, 'local');
        this.known = {letter: this.shared.letterBefore(this.editor.indexFromPos(place)),
            part: (top - row.top) / (row.bottom - row.top)};
        this.caret = undefined;
        this.hasScrolled = true;
        this.#shareIn(ScrollMs);
    }

    #stopFollowing() {
        clearTimeout(this.following);
        this.following = 0;
    }

    #point() {
        this.hasPointed = true;
        this.#shareIn(PointingMs);
    }

    #shareIn(ms) {
        this.timer = this.timer || setTimeout(() => {
            this.timer = 0;
            const leads = this.hasPointed && !this.following && performance.now() - this.lastLed > LeadMs;
            if (this.isSynced && (this.hasScrolled || leads)) {
                this.#stopFollowing();
                this.caret = this.hasPointed ? this.#visibleCaret() : undefined;
                this.onStep({...this.known, caret: this.caret});
            }
            this.hasScrolled = this.hasPointed = false;
        }, ms);
    }

    #visibleCaret() {
        const {top, clientHeight} = this.editor.getScrollInfo();
        const caret = this.editor.getCursor();
        const row = this.editor.charCoords(caret, 'local');
        const isVisible = row.bottom > top && row.top < top + clientHeight;
        return isVisible ? this.shared.letterBefore(this.editor.indexFromPos(caret)) : undefined;
    }

    #showPlace(place) {
        const {editor} = this;
        for (let i = 0; i < MostLooks; ++i) {
            const top = this.#topOf(place);
            if (top === null)
                return;
            if (Math.abs(top - editor.getScrollInfo().top) < 1)
                break;
            editor.scrollTo(null, top);
        }
        this.known = place;
        this.top = editor.getScrollInfo().top;
    }

    // Null when its letters aren't here.
    #topOf({letter, part, caret}) {
        const {height, clientHeight} = this.editor.getScrollInfo();
        const first = this.#rowAfter(letter);
        if (!first)
            return null;
        let top = first.top + part * (first.bottom - first.top);
        const last = caret === undefined ? null : this.#rowAfter(caret);
        if (last) {
            const margin = (last.bottom - last.top) / 2;
            top = Math.min(last.top - margin, Math.max(top, last.bottom + margin - clientHeight));
        }
        return Math.max(0, Math.min(top, height - clientHeight));
    }

    #rowAfter(letter) {
        const index = this.shared.placeAfter(letter);
        return index === null ? null : this.editor.charCoords(this.editor.posFromIndex(index), 'local');
    }

    #showLanguage(name) {
        const mode = modeOf(name);
        if (!mode || name === this.language)
            return;
        this.language = name;
        if (this.editor.getOption('mode') !== mode) // else all lines are gone through
            this.editor.setOption('mode', mode);
        this.onLanguage(name);
    }
}
