// The page of an editor. The client's half is nativeEditor, this one is textEditor.

import CodeMirror from 'codemirror/lib/codemirror';
import Binding from './binding';
import * as fileForm from './fileform';
import {languageOf, languages, modeOf} from './languages';
import SharedText from './sharedtext';

const StateMs = 1000; // while somebody writes, between one state and the next
const AwaitedMs = 2000; // for the state that follows others' steps
const ScrollMs = 100;

const Themes = {default: 'default', classroom: 'material-darker'};

const {nativeEditor} = window;
const settings = nativeEditor.settings();

let {authority, readOnly} = settings;
let language = '';
let isSynced = true;
let stateTimer = 0;
let scrollTimer = 0;
let awaitedTimer = 0;
let shownLine = 0; // the last one that others know of

const editor = CodeMirror(document.body, {
    lineNumbers: true,
    lineSeparator: '\n',
    indentUnit: 4,
    theme: Themes[settings.theme],
    undoDepth: 0,
});
const shared = new SharedText(settings.uid, update => sendStep(shared.step(update)), delta => {
    binding.apply(delta);
    updateReadOnly();
});
const binding = new Binding(editor, shared);

CodeMirror.commands.undo = () => shared.undo();
CodeMirror.commands.redo = () => shared.redo();

function updateReadOnly() {
    editor.setOption('readOnly', readOnly || !shared.isOpen || Boolean(shared.form.isFixed));
}

// --- To the others

const mayReport = () => settings.isClassroom && authority && shared.isOpen;

function sendState() {
    clearTimeout(stateTimer);
    stateTimer = 0;
    if (mayReport())
        nativeEditor.sendState(JSON.stringify({...shared.state(), language, isSynced, line: topLine()}));
}

// comesBack: to the sender too, so that all have the last word of two that say it at once.
function sendStep(step, comesBack = false) {
    if (!mayReport())
        return;
    nativeEditor.sendStep(JSON.stringify(step), comesBack);
    if (!stateTimer)
        stateTimer = setTimeout(sendState, StateMs);
}

// --- Language and scrolling

function showLanguage(name) {
    const mode = modeOf(name);
    if (!mode || name === language)
        return;
    language = name;
    editor.setOption('mode', mode);
    nativeEditor.languageChanged(name);
}

function showSynced(on) {
    if (on === isSynced)
        return;
    isSynced = on;
    nativeEditor.syncChanged(on);
}

// With its part that is out of sight.
function topLine() {
    const {top} = editor.getScrollInfo();
    const line = editor.lineAtHeight(top, 'local');
    return Math.max(0, line + (top - editor.heightAtLine(line, 'local')) / editor.defaultTextHeight());
}

function scrollTo(line) {
    const whole = Math.floor(line);
    editor.scrollTo(null, editor.heightAtLine(whole, 'local') + (line - whole) * editor.defaultTextHeight());
    shownLine = topLine();
}

editor.on('scroll', () => {
    if (!scrollTimer)
        scrollTimer = setTimeout(reportScroll, ScrollMs);
});

function reportScroll() {
    scrollTimer = 0;
    const line = topLine();
    if (!isSynced || Math.abs(line - shownLine) < 0.1)
        return;
    shownLine = line;
    sendStep({line});
}

// --- From the others

function showPlace({language: name, isSynced: on, line}) {
    if (typeof name === 'string')
        showLanguage(name);
    if (typeof on === 'boolean')
        showSynced(on);
    if (isSynced && Number.isFinite(line))
        scrollTo(line);
}

// What makes no sense changes nothing.
function heed(text, take) {
    try {
        return take(JSON.parse(text));
    } catch (error) {
        console.warn(error);
        return false;
    }
}

function takeState(text, comesBack) {
    const isFirst = !shared.isOpen || shared.followsNext;
    heed(text, state => {
        if (!shared.takeState(state, comesBack))
            return;
        clearTimeout(awaitedTimer);
        updateReadOnly();
        if (isFirst)
            showPlace(state);
    });
}

function takeStep(text, sender) {
    heed(text, step => {
        if (step.update === undefined)
            showPlace(step);
        else if (!shared.takeStep(step, sender))
            return;
        clearTimeout(awaitedTimer);
        awaitedTimer = setTimeout(() => nativeEditor.stateMissing(), AwaitedMs);
    });
}

// --- For the client

window.textEditor = {
    takeState,
    takeStep,
    sendState,
    content: () => JSON.stringify([fileForm.close(shared.toString(), shared.form)]),
    setLanguage(name) {
        showLanguage(name);
        sendStep({language: name}, true);
    },
    setSynced(on) {
        isSynced = on;
        sendStep({isSynced: on}, true);
    },
    setTheme: name => editor.setOption('theme', Themes[name]),
    setReadOnly(on) {
        readOnly = on;
        updateReadOnly();
    },
    // Who gets it, or is back with it, says first what he has. Who loses it may have written what nobody took
    // any more.
    setAuthority(on) {
        shared.followsNext = !on && (authority || shared.followsNext);
        authority = on;
        if (!shared.isUntouched)
            sendState();
    },
};

nativeEditor.languagesKnown(languages);
showLanguage(languageOf(settings.suffix));
updateReadOnly();
if (typeof settings.text === 'string') {
    const {text, form} = fileForm.open(settings.text);
    shared.open(text, {...form, isFixed: settings.isFixed});
}
if (settings.state)
    takeState(settings.state, false);
else if (shared.text.length)
    sendState();
editor.focus();
nativeEditor.ready();
