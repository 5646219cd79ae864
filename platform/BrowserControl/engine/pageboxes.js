// While the browser itself waits for the end of a box, all pages of its process stand still. So a page waits in a
// request instead, which its client answers when the box has closed.
(function (marker) {
    'use strict';
    const ask = window.prompt.bind(window);
    const replace = (name, fallback) => {
        window[name] = (text = '', preset = '') => {
            try {
                const request = new XMLHttpRequest();
                request.open('GET', 'client:' + ask(marker, JSON.stringify([name, String(text), String(preset)])), false);
                request.send();
                return JSON.parse(request.responseText)[0];
            } catch (error) {
                return fallback(text, preset);
            }
        };
    };
    replace('alert', window.alert.bind(window));
    replace('confirm', window.confirm.bind(window));
    replace('prompt', ask);
})
