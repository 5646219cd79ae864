// While the browser itself waits for the end of a box, all pages of its process stand still. So a page waits in a
// request instead, which its client answers when the box has closed.
(function (marker) {
    'use strict';
    const ask = window.prompt.bind(window);
    const replace = (name, refused) => {
        window[name] = (text = '', preset = '') => {
            const id = ask(marker, JSON.stringify([name, String(text), String(preset)]));
            if (!id) // too many
                return refused;
            try {
                const request = new XMLHttpRequest();
                request.open('GET', 'client:' + id, false);
                request.send();
                return name === 'alert' ? undefined : JSON.parse(request.responseText)[0];
            } catch (error) { // this page may send no requests: it goes on at once
                return refused;
            }
        };
    };
    replace('alert', undefined);
    replace('confirm', false);
    replace('prompt', null);
})
