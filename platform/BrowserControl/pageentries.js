// Runs in each new document before its own scripts, those of frames included. kind: what counts as entered.
(function (marker, kind) {
    'use strict';
    // The fields in which the user has entered something, each with what it held before, and the page's address then.
    // The page has what it has emptied, locked or taken away since, and what stood in its lines once it has moved on:
    // a search, say. A rich text may be long: to read all of it again and again would hold the page.
    const before = new Map();
    const frames = new Set(); // in which there are some
    const isBox = field => ['checkbox', 'radio'].includes(field.type);
    const isChoice = field => isBox(field) || field.tagName === 'SELECT';
    const beforeChoice = field => isBox(field)
        ? !field.checked : (field.querySelector('option[selected]') || field.options[0]).value;
    const contentOf = field => isBox(field) ? field.checked : field.value;
    const isEmptyText = field => {
        const parts = document.createTreeWalker(field, NodeFilter.SHOW_TEXT);
        while (parts.nextNode()) {
            if (/[^\s\u200b]/.test(parts.currentNode.data))
                return false;
        }
        return true;
    };
    const pageAddress = () => location.pathname + location.search;
    const isTaken = (field, {content, address}) => !field.isConnected || field.disabled || field.readOnly
        || (field.tagName === 'INPUT' && address !== pageAddress())
        || (field.isContentEditable ? isEmptyText(field) : contentOf(field) === content);
    const note = (field, content) => before.set(field, {content, address: pageAddress()});
    const log = console.info.bind(console);
    const isFrame = window !== top;
    const tell = are => isFrame
        ? top.postMessage({[marker]: are}, '*') : log(marker + JSON.stringify({type: 'entries', are}));
    let holdsEntries = false;
    const follow = () => {
        before.forEach((entry, field) => isTaken(field, entry) && before.delete(field));
        frames.forEach(frame => frame.closed && frames.delete(frame));
        if (holdsEntries !== before.size + frames.size > 0)
            tell(holdsEntries = !holdsEntries);
        if (holdsEntries)
            setTimeout(follow, 500);
    };
    window.addEventListener('beforeinput', event => {
        const field = event.composedPath()[0];
        if (event.isTrusted && !before.has(field))
            note(field, contentOf(field));
    }, true);
    window.addEventListener('input', event => {
        const field = event.composedPath()[0];
        if (event.isTrusted && isChoice(field) && kind === 'answers' && !before.has(field))
            note(field, beforeChoice(field));
        if (!holdsEntries)
            follow();
    }, true);

    if (isFrame) {
        tell(false); // what the document before has said is over
        return;
    }
    window.addEventListener('message', event => {
        const are = event.data && event.data[marker];
        if (typeof are !== 'boolean' || !event.source)
            return;
        event.stopImmediatePropagation(); // it isn't for the page
        frames[are ? 'add' : 'delete'](event.source);
        if (!holdsEntries)
            follow();
    }, true);
})
