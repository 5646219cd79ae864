import {languageOf, modeOf} from './languages';

const ScrollMs = 100;
const WritingMs = 3000; // who writes stays where he is

// What a class sees of a text beside its letters: the language, and the place while it scrolls together.
export default class SharedView {
    // onStep(step, comesBack), onLanguage(name), onSynced(on): the last two not for what is set here.
    constructor(editor, {onStep, onLanguage, onSynced}) {
        Object.assign(this, {editor, onStep, onLanguage, onSynced});
        this.language = '';
        this.isSynced = true;
        this.knownLine = 0; // to the others
        this.lastWritten = -WritingMs;
        this.timer = 0;
        editor.on('scroll', () => {
            this.timer = this.timer || setTimeout(() => this.#reportPlace(), ScrollMs);
        });
    }

    get state() {
        return {language: this.language, isSynced: this.isSynced, line: this.topLine};
    }

    show({language, isSynced, line}) {
        if (typeof language === 'string')
            this.#showLanguage(language);
        if (typeof isSynced === 'boolean' && isSynced !== this.isSynced) {
            this.isSynced = isSynced;
            this.onSynced(isSynced);
        }
        if (this.isSynced && Number.isFinite(line) && performance.now() - this.lastWritten > WritingMs)
            this.#scrollTo(line);
    }

    showLanguageOf(suffix) {
        this.#showLanguage(languageOf(suffix));
    }

    // These come back to the sender too, so that of two who say it at once all heed the same.
    setLanguage(language) {
        this.#showLanguage(language);
        this.onStep({language}, true);
    }

    setSynced(isSynced) {
        this.isSynced = isSynced;
        this.onStep({isSynced, line: this.topLine}, true);
    }

    // With its part that is out of sight.
    get topLine() {
        const {editor} = this;
        const {top} = editor.getScrollInfo();
        const line = editor.lineAtHeight(top, 'local');
        return Math.max(0, line + (top - editor.heightAtLine(line, 'local')) / editor.defaultTextHeight());
    }

    #scrollTo(line) {
        const {editor} = this;
        const whole = Math.floor(line);
        const rest = (line - whole) * editor.defaultTextHeight();
        editor.scrollTo(null, editor.heightAtLine(whole, 'local') + rest);
        this.knownLine = this.topLine;
    }

    #reportPlace() {
        this.timer = 0;
        const line = this.topLine;
        if (!this.isSynced || Math.abs(line - this.knownLine) < 0.1)
            return;
        this.knownLine = line;
        this.onStep({line});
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
