// An edit of a text is a list: numbers of letters that stay, negative ones of letters that go, and new letters.
// What it doesn't reach stays.

const isNew = part => typeof part === 'string';
const isGone = part => !isNew(part) && part < 0;
const lengthOf = part => isNew(part) ? part.length : Math.abs(part);

function add(edit, part) {
  if (!lengthOf(part))
    return;
  const last = edit.length - 1;
  const goesOn = last >= 0 && isNew(edit[last]) === isNew(part) && isGone(edit[last]) === isGone(part);
  if (goesOn)
    edit[last] += part;
  else
    edit.push(part);
}

// Takes so many letters from the front; there are at least as many, or no more parts.
function take(parts, length) {
  if (!parts.length)
    return length;
  const part = parts[0];
  if (lengthOf(part) === length)
    return parts.shift();
  const taken = isNew(part) ? part.slice(0, length) : Math.sign(part) * length;
  parts[0] = isNew(part) ? part.slice(length) : part - taken;
  return taken;
}

const shorter = (one, other) => Math.min(...[one, other].map(parts => parts.length ? lengthOf(parts[0]) : Infinity));

export function apply(text, edit) {
  let result = '', at = 0;
  for (const part of edit) {
    if (isNew(part)) {
      result += part;
    } else {
      if (part > 0)
        result += text.slice(at, at + part);
      at += Math.abs(part);
    }
  }
  return result + text.slice(at);
}

// Takes the edit back. text: before it.
export function inverse(edit, text) {
  const result = [];
  let at = 0;
  for (const part of edit) {
    if (isNew(part)) {
      add(result, -part.length);
    } else {
      add(result, isGone(part) ? text.slice(at, at - part) : part);
      at += Math.abs(part);
    }
  }
  return result;
}

// Both in one: the second was made after the first.
export function join(first, second) {
  const before = [...first], after = [...second], result = [];
  while (after.length) {
    if (isNew(after[0])) {
      add(result, after.shift());
    } else if (before.length && isGone(before[0])) {
      add(result, before.shift());
    } else {
      const length = shorter(before, after);
      const made = take(before, length), next = take(after, length);
      if (next > 0)
        add(result, made);
      else if (!isNew(made))
        add(result, next);
    }
  }
  before.forEach(part => add(result, part));
  return result;
}

// The edit as it is after another one of the same text. isFirst: its new letters come before the other's at the
// same place.
export function after(edit, other, isFirst) {
  const own = [...edit], others = [...other], result = [];
  while (own.length) {
    if (isNew(own[0]) && (isFirst || !others.length || !isNew(others[0]))) {
      add(result, own.shift());
    } else if (others.length && isNew(others[0])) {
      add(result, others.shift().length);
    } else {
      const length = shorter(own, others);
      const part = take(own, length);
      if (take(others, length) > 0)
        add(result, part);
    }
  }
  return result;
}

// Where a place of the text is after the edit. isFirst: before the new letters there.
export function moved(place, edit, isFirst) {
  const [before] = after(place ? [place, '|'] : ['|'], edit, isFirst);
  return isNew(before) ? 0 : before;
}

// What has made the one text of the other. caret: where the writer is now, which tells equal letters apart.
export function between(before, now, caret) {
  const shortest = Math.min(before.length, now.length);
  const splits = (text, at) => /[\ud800-\udbff]/.test(text[at - 1]) && /[\udc00-\udfff]/.test(text[at]);
  let end = 0, start = 0;
  while (end < Math.min(shortest, now.length - caret) && before[before.length - 1 - end] === now[now.length - 1 - end])
    ++end;
  while (start < shortest - end && before[start] === now[start])
    ++start;
  if (splits(before, before.length - end) || splits(now, now.length - end))
    --end;
  if (splits(before, start) || splits(now, start))
    --start;
  const edit = [];
  for (const part of [start, start + end - before.length, now.slice(start, now.length - end)])
    add(edit, part);
  return edit;
}
