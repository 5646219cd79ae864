// The page of an editor. The client's half is nativeEditor, this one is textEditor.

import CodeMirror from 'codemirror/lib/codemirror';
import Authors from './authors';
import Binding from './binding';
import * as fileForm from './fileform';
import {languageOf, languages, loadModes, modeOf} from './languages';
import SharedText from './sharedtext';
import SharedView from './sharedview';

const StateMs = 1000; // while somebody writes, between one state and the next
const StateShare = 20; // at most a twentieth of the time goes into them
const StateLetters = 70; // a ms, at most: it goes to everybody

const Themes = {default: 'default', classroom: 'material-darker'};

const {nativeEditor} = window;
const settings = nativeEditor.settings();
const file = typeof settings.text === 'string' ? fileForm.open(settings.text) : null;

let {authority, readOnly} = settings;
let stateMs = StateMs;
let stateTimer = 0;
let awaitedTimer = 0;
let hasMet = false; // the others' view, or they have this one
let isFixed = false; // as the client knows it
let isOpen = false; // the same
let changedPlace = null; // by others, or when something was undone

const editor = CodeMirror(document.body, {
    value: file ? file.text : '', // quicker than to write it into an empty one
    mode: modeOf(languageOf(settings.suffix)),
    lineNumbers: true,
    lineWrapping: true,
    lineSeparator: '\n',
    indentUnit: 4,
    theme: Themes[settings.theme],
    undoDepth: 0,
    extraKeys: {
        'Tab': () => editor.execCommand(editor.somethingSelected() ? 'indentMore'
            : editor.getOption('indentWithTabs') ? 'insertTab' : 'insertSoftTab'),
        'Shift-Tab': 'indentLess',
        'Backspace': stepBack,
    },
});
const authors = new Authors(editor);
const shared = new SharedText(settings.uid, {
    onStep(update) {
        sendStep(shared.step(update));
        view.wrote();
    },
    onChanged(delta, author) {
        changedPlace = view.keep(() => binding.apply(delta, Boolean(author)));
        updateReadOnly();
        if (author)
            authors.show(author, changedPlace);
    },
});
const view = new SharedView(editor, shared, {
    onStep: sendStep,
    onLanguage: name => nativeEditor.languageChanged(name),
    onSynced: on => nativeEditor.syncChanged(on),
});
const binding = new Binding(editor, shared);

// Backspace before a line's first letter takes back a whole step of its indentation, or what it has more than the
// block around it: some files have smaller steps.
function stepBack() {
    const {line, ch} = editor.getCursor();
    const isIndentation = /^ +$/.test(editor.getLine(line).slice(0, ch));
    if (!isIndentation || editor.somethingSelected() || editor.listSelections().length > 1)
        return CodeMirror.Pass;
    const unit = editor.getOption('indentUnit');
    let target = Math.floor((ch - 1) / unit) * unit;
    for (let above = line - 1; above >= 0; --above) {
        const start = editor.getLine(above).search(/\S/);
        if (start >= 0 && start < ch) {
            target = Math.max(target, start);
            break;
        }
    }
    return editor.replaceRange('', {line, ch: target}, {line, ch}, '+delete');
}

// The cursor goes where something comes back or goes away.
function travel(step) {
    changedPlace = null;
    step();
    if (changedPlace !== null)
        editor.setCursor(editor.posFromIndex(changedPlace));
}

// Else the client may have a use for Escape, as to end full screen.
const chooseOne = CodeMirror.commands.singleSelection;
CodeMirror.commands.singleSelection
    = () => (editor.listSelections().length > 1 ? chooseOne(editor) : CodeMirror.Pass);

CodeMirror.commands.undo = () => travel(() => shared.undo());
CodeMirror.commands.redo = () => travel(() => shared.redo());

function updateReadOnly() {
    const onlyWatches = settings.isClassroom && !authority;
    const canWrite = !readOnly && !onlyWatches && shared.isOpen && !shared.form.isFixed;
    editor.setOption('readOnly', !canWrite);
    editor.getWrapperElement().classList.toggle('read-only', !canWrite);
    if (isFixed !== Boolean(shared.form.isFixed)) {
        isFixed = !isFixed;
        nativeEditor.fixedChanged(isFixed);
    }
    if (shared.isOpen && !isOpen) {
        isOpen = true;
        editor.setOption('indentWithTabs', /^\t/m.test(shared.toString()));
        nativeEditor.textOpened();
    }
}

// --- To the others

const pauseByLength = () => Math.max(StateMs, shared.text.length / StateLetters);
const mayReport = () => settings.isClassroom && authority && shared.isOpen;

// A new text that nobody has written in says nothing: it may wait for the class's.
function sendState(isKnown = false) {
    clearTimeout(stateTimer);
    stateTimer = 0;
    if (!mayReport() || (shared.isUntouched && settings.isNew))
        return;
    hasMet = true;
    const began = performance.now();
    nativeEditor.sendState(JSON.stringify({...shared.state(isKnown), ...view.state}));
    stateMs = Math.max(StateMs, StateShare * (performance.now() - began));
}

function sendStep(step, comesBack = false) {
    if (!mayReport())
        return;
    hasMet = true;
    nativeEditor.sendStep(JSON.stringify(step), comesBack);
    stateTimer = stateTimer || setTimeout(sendState, Math.max(stateMs, pauseByLength()), true);
}

// --- From the others. What makes no sense changes nothing.

function heed(text, take) {
    try {
        take(JSON.parse(text));
    } catch (error) {
        console.warn(error);
    }
}

function takeState(text, sender, comesBack) {
    const isFirst = !hasMet || shared.followsNext;
    heed(text, state => {
        if (!shared.takeState(state, sender, comesBack))
            return;
        clearTimeout(awaitedTimer);
        hasMet = true;
        updateReadOnly();
        if (isFirst)
            view.show(state);
        // A state at the return has nothing of what was written meanwhile, and that of an empty file nothing of the
        // text that this page has opened there.
        if (comesBack || (isFirst && state.file !== shared.file))
            sendState();
    });
}

function takeStep(text, sender, author) {
    heed(text, step => {
        if (step.update === undefined)
            view.show(step);
        else if (!shared.takeStep(step, sender, author))
            return;
        clearTimeout(awaitedTimer);
        awaitedTimer = setTimeout(() => nativeEditor.stateMissing(), 2 * pauseByLength());
    });
}

// --- For the client

window.textEditor = {
    takeState,
    takeStep,
    sendState: () => sendState(),
    content: () => JSON.stringify([fileForm.close(shared.toString(), shared.form)]),
    setLanguage: name => view.setLanguage(name),
    setSynced: on => view.setSynced(on),
    setTheme: name => editor.setOption('theme', Themes[name]),
    setReadOnly(on) {
        readOnly = on;
        updateReadOnly();
    },
    // A member who gets authority, or comes back with it, first sends the full text. A member who loses it
    // may have unsent edits, and takes the next full text of another one.
    setAuthority(on) {
        shared.followsNext = !on && (authority || shared.followsNext);
        authority = on;
        updateReadOnly();
        sendState();
    },
};

nativeEditor.languagesKnown(languages);
view.showLanguageOf(settings.suffix);
if (file)
    shared.open(file.text, {...file.form, isFixed: settings.isFixed});
updateReadOnly();
editor.focus();
nativeEditor.ready();

// The text is on screen before its colours.
requestAnimationFrame(() => setTimeout(() => {
    loadModes(() => editor.setOption('mode', editor.getOption('mode')));
}));
