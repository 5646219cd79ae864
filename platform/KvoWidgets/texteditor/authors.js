const ShownMs = 2000;

// Names of the others, for a moment where they write.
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
        flag.frame = requestAnimationFrame(() => { // once the letters are there
            const {left, top} = this.editor.charCoords(this.editor.posFromIndex(place), 'local');
            flag.node.style.left = `${left}px`;
            flag.node.style.top = `${top}px`;
            flag.node.classList.toggle('below', top === 0); // the first line has nothing above it
            if (!flag.node.parentNode)
                this.editor.display.lineSpace.append(flag.node);
        });
    }

    #makeFlag(name) {
        const node = document.createElement('div');
        node.className = 'author';
        node.textContent = name;
        return {node, timer: 0, frame: 0};
    }
}
