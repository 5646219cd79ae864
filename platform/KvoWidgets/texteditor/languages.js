import CodeMirror from 'codemirror/lib/codemirror';
import 'codemirror/mode/meta';

const PlainText = 'Plain Text';

// Where the first one that the editor knows is not what people use.
const UsualSuffixes = {LaTeX: 'tex', Markdown: 'md', Pascal: 'pas', Python: 'py', SystemVerilog: 'sv'};

const comesBefore = (name, other) => name.toLowerCase() < other.toLowerCase();

// Names with the suffix of a new file, in order.
export const languages = CodeMirror.modeInfo
    .map(({name, ext = []}) => [name, UsualSuffixes[name] || ext[0] || ''])
    .sort(([name], [other]) => comesBefore(name, other) ? -1 : 1);

// What colours the texts is a script of its own, larger than the rest of the page.
export function loadModes(onLoaded) {
    window.require = () => CodeMirror; // it asks for nothing else
    const script = document.createElement('script');
    script.src = 'modes.js';
    script.onload = onLoaded;
    document.head.append(script);
}

export function languageOf(suffix) {
    const found = CodeMirror.findModeByExtension(suffix.toLowerCase());
    return found ? found.name : PlainText;
}

// Undefined when there is no such language.
export function modeOf(name) {
    const found = CodeMirror.findModeByName(name);
    return found && (found.mime || found.mode);
}
