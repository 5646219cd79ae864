const ShownMs = 2000;
const Gap = 8; // pixels

// Names of the others, for a moment behind the line in which they write.
export default class Authors {
    constructor(editor) {
        this.editor = editor;
        this.flags = new Map(); // by name, in the order in which they came
        this.frame = 0;
        editor.on('changes', () => this.#arrange()); // the line may grow under a name
    }

    show(name, place) {
        const {editor, flags} = this;
        const flag = flags.get(name) || {node: this.#makeNode(name)};
        flags.set(name, flag);
        clearTimeout(flag.timer);
        flag.timer = setTimeout(() => {
            flag.node.remove();
            flags.delete(name);
        }, ShownMs);
        flag.line = editor.getLineHandle(editor.posFromIndex(place).line);
        this.#arrange();
    }

    // Once the letters are there.
    #arrange() {
        if (this.flags.size && !this.frame)
            this.frame = requestAnimationFrame(() => this.#put());
    }

    #put() {
        const {editor} = this;
        this.frame = 0;
        const view = editor.getScrollInfo();
        const width = view.clientWidth - editor.getGutterElement().offsetWidth;
        const ends = new Map(); // by line
        const starts = new Map(); // of the names below a long line, from its end on
        for (const {node, line} of this.flags.values()) {
            const number = editor.getLineNumber(line);
            if (number === null) // it was taken out
                continue;
            const {left, top, bottom} = editor.charCoords({line: number}, 'div');
            const start = (ends.get(line) || left) + Gap;
            const last = (starts.get(line) || view.left + width) - node.offsetWidth;
            const isBelow = starts.has(line) || start > last;
            node.style.left = `${isBelow ? last : start}px`;
            node.style.top = `${isBelow ? bottom : top}px`;
            if (isBelow)
                starts.set(line, last - Gap);
            else
                ends.set(line, start + node.offsetWidth);
        }
    }

    #makeNode(name) {
        const node = document.createElement('div');
        node.className = 'author';
        node.textContent = name;
        this.editor.display.lineSpace.append(node);
        return node;
    }
}
