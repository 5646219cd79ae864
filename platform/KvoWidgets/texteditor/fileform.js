// A file's text is written in lines that end with LF. What else it has comes back when it is saved: a mark at
// its beginning, and CR LF at the end of every line. Where line ends are mixed, each CR stays in the text.

const Mark = '\ufeff';

export function open(content) {
    const hasMark = content.startsWith(Mark);
    const text = hasMark ? content.slice(1) : content;
    const hasCrLf = text.includes('\r\n') && !/(^|[^\r])\n/.test(text);
    return {text: hasCrLf ? text.replace(/\r\n/g, '\n') : text, form: {hasMark, hasCrLf}};
}

export function close(text, {hasMark, hasCrLf}) {
    return (hasMark ? Mark : '') + (hasCrLf ? text.replace(/\n/g, '\r\n') : text);
}
