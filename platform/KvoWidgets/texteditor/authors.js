const ShownMs = 2000;
const Gap = 8; // pixels

// Names of the others, for a moment behind the line in which they write.
export default class Authors {
    constructor(editor) {
        this.editor = editor;
        this.flags = {}; // by name
    }

    show(name, place) {
        const flag = this.flags[name] = this.flags[name] || this.#makeFlag(name);
        clearTimeout(flag.timer);
        flag.timer = setTimeout(() => flag.node.remove(), ShownMs);
        cancelAnimationFrame(flag.frame);
        flag.frame = requestAnimationFrame(() => this.#put(name, place)); // once the letters are there
    }

    #put(name, place) {
        const {editor} = this;
        const {node} = this.flags[name];
        if (!node.parentNode)
            editor.display.lineSpace.append(node);
        const {left, top} = editor.charCoords({line: editor.posFromIndex(place).line}, 'div');
        node.style.top = `${top}px`;
        const before = Object.keys(this.flags).filter(other => other < name).map(other => this.flags[other].node)
            .filter(other => other.parentNode && other.style.top === node.style.top);
        const end = before.reduce((sum, {offsetWidth}) => sum + offsetWidth + Gap, left + Gap);
        const view = editor.getScrollInfo();
        const room = view.clientWidth - editor.getGutterElement().offsetWidth - node.offsetWidth;
        node.style.left = `${Math.min(end, view.left + room)}px`; // it covers the end of a long line
    }

    #makeFlag(name) {
        const node = document.createElement('div');
        node.className = 'author';
        node.textContent = name;
        return {node, timer: 0, frame: 0};
    }
}
