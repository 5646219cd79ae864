import {after, inverse, join} from './edits.js';

const PauseMs = 500; // begins a new step
const MostSteps = 200;

const changes = edit => edit.some(part => typeof part === 'string' || part < 0);

// Steps are edits, each for the text as it is after those behind it. Another's edit moves them all.
function follow(steps, other) {
  for (let i = steps.length - 1; i >= 0; --i) {
    const step = steps[i];
    steps[i] = after(step, other, false);
    other = after(other, step, true);
  }
}

// What the user has written here goes back step by step, and comes again. The others' letters stay.
export default class Undo {
  constructor() {
    this.back = [];
    this.again = [];
    this.lastWritten = -Infinity;
  }

  // text: before the edit.
  wrote(edit, text) {
    const now = performance.now();
    const goesOn = now - this.lastWritten < PauseMs && this.back.length;
    const step = inverse(edit, text);
    this.back.push(goesOn ? join(step, this.back.pop()) : step);
    this.back.splice(0, this.back.length - MostSteps);
    this.again = [];
    this.lastWritten = now;
  }

  othersWrote(edit) {
    follow(this.back, edit);
    follow(this.again, edit);
  }

  // The edit that makes the step, or undefined.
  step(isAgain, text) {
    const [from, to] = isAgain ? [this.again, this.back] : [this.back, this.again];
    while (from.length) {
      const edit = from.pop();
      if (!changes(edit)) // others have taken it out
        continue;
      to.push(inverse(edit, text));
      this.lastWritten = -Infinity;
      return edit;
    }
  }
}
