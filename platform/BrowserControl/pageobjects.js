// Runs in each new document before its own scripts. The marker tells the client's calls from the page's own.
(function (marker, objects, values, secret) {
    'use strict';
    const earlier = window[marker]; // this document has objects; some more come now
    const ask = earlier ? earlier.ask : window.prompt.bind(window);
    const log = console.info.bind(console);
    const define = (name, value) =>
        Object.defineProperty(window, name, {value, writable: true, configurable: true, enumerable: true});

    const call = (object, member, args) => {
        const answer = ask(marker, JSON.stringify([object, member, args]));
        return answer ? JSON.parse(answer)[0] : undefined;
    };

    const emitters = earlier ? earlier.emitters : {};
    const makeSignal = (object, name) => {
        let handlers = [];
        emitters[object + '.' + name] = args => {
            for (const handler of handlers) {
                try {
                    handler(...args);
                } catch (error) {
                    console.error(error);
                }
            }
        };
        return {
            connect(handler) {
                if (typeof handler !== 'function')
                    throw new TypeError(name + '.connect() takes a function');
                if (!handlers.length)
                    call(object, name, null);
                handlers = [...handlers, handler];
            },
            disconnect(handler) {
                handlers = handlers.filter(other => other !== handler);
            },
        };
    };

    const made = earlier ? earlier.made : {};
    for (const [name, members] of Object.entries(objects)) {
        const list = JSON.stringify(members);
        if (made[name] === list)
            continue;
        made[name] = list;
        const object = {};
        for (const method of members.methods)
            object[method] = (...args) => call(name, method, args);
        for (const signal of members.signals)
            object[signal] = makeSignal(name, signal);
        define(name, object);
    }
    for (const [name, value] of Object.entries(values))
        define(name, value);
    if (secret.name && location.origin === secret.origin)
        define(secret.name, secret.value);

    const tell = message => log(marker + JSON.stringify(message));
    // The browser has the answer in its cache, as far as this page may see it.
    const askStatus = (type, address) => fetch(address, {cache: 'force-cache'}).then(
        answer => tell({type, address, status: answer.status, text: answer.statusText}),
        () => tell({type, address, status: 0, text: ''}));
    Object.defineProperty(window, marker, {
        configurable: true,
        value: {
            ask,
            emitters,
            made,
            emit: ([object, signal, args]) => (emitters[object + '.' + signal] || (() => {}))(args),
            reportStatus: () => askStatus('status', location.href),
        },
    });
    if (earlier)
        return;

    tell({type: 'document', isError: location.protocol === 'chrome-error:'});
    window.addEventListener('error', event => {
        const address = event.target !== window && (event.target.src || event.target.href);
        if (typeof address === 'string' && address)
            askStatus('failure', address);
    }, true);
})
