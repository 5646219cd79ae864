// All members draw on one sheet. The paper is the state that the class shares, each stroke is a step.
const sheet = document.getElementById('sheet');
const paper = document.getElementById('paper');
const pens = document.getElementById('pens');
const colors = ['#d63a3a', '#2e7dd1', '#2c9c56', '#333333'];
const grid = 0.05; // places are shares of the sheet's width, so that they mean the same in every window
let strokes = [];
const begun = new Map(); // strokes by pointer: several may draw on one touch screen
let color = colors[zembraApp.uid() % colors.length];

function line(context, points) {
  context.beginPath();
  for (const [x, y] of points)
    context.lineTo(x * sheet.width, y * sheet.width);
  context.stroke();
}

function draw() {
  const ratio = window.devicePixelRatio;
  sheet.width = sheet.clientWidth * ratio;
  sheet.height = sheet.clientHeight * ratio;
  const context = sheet.getContext('2d');
  const height = sheet.height / sheet.width;
  context.strokeStyle = '#cfdcea';
  if (paper.value !== 'plain')
    for (let y = grid; y < height; y += grid)
      line(context, [[0, y], [1, y]]);
  if (paper.value === 'squares')
    for (let x = grid; x < 1; x += grid)
      line(context, [[x, 0], [x, height]]);

  context.lineWidth = 0.005 * sheet.width;
  context.lineCap = context.lineJoin = 'round';
  for (const stroke of [...strokes, ...begun.values()]) {
    context.strokeStyle = stroke.color;
    line(context, stroke.points);
  }
}

// Once for all that changes within a frame.
let nextPicture;
function paint() {
  cancelAnimationFrame(nextPicture);
  nextPicture = requestAnimationFrame(draw);
}

function choosePen(chosen) {
  color = chosen;
  for (const pen of pens.children)
    pen.className = pen.value === chosen ? 'chosen' : '';
}

// Two may finish theirs at once, each before the other's is here: the later one lies on top for all. In the same
// millisecond the colour decides.
function addStroke(stroke) {
  strokes.push(stroke);
  strokes.sort((one, other) => one.at - other.at || one.color.localeCompare(other.color));
  paint();
}

// The clock of who drew before may be ahead: what one draws over something lies on top of it.
function shareStroke(stroke) {
  stroke.at = Math.max(Date.now(), (strokes[strokes.length - 1]?.at || 0) + 1);
  addStroke(stroke);
  zembraApp.sendFootpath(JSON.stringify(stroke));
}

function clearSheet() {
  strokes = [];
  paint();
}

for (const one of colors) {
  const pen = document.createElement('button');
  pen.value = pen.style.background = one;
  pen.onclick = pen.onpointerdown = () => choosePen(one); // a finger beside one that draws makes no click
  pens.append(pen);
}
choosePen(color);

const place = event => [event.offsetX / sheet.clientWidth, event.offsetY / sheet.clientWidth];
const finish = pointer => {
  const stroke = begun.get(pointer);
  if (begun.delete(pointer))
    shareStroke(stroke);
};
sheet.onpointerdown = event => {
  sheet.setPointerCapture(event.pointerId);
  begun.set(event.pointerId, {color, points: [place(event)]});
};
sheet.onpointermove = event => {
  if (begun.has(event.pointerId)) {
    begun.get(event.pointerId).points.push(...event.getCoalescedEvents().map(place)); // all since the last frame
    paint();
  }
};
sheet.onpointerup = event => {
  begun.get(event.pointerId)?.points.push(place(event));
  finish(event.pointerId);
};
sheet.onpointercancel = event => { // two fingers move the window
  begun.delete(event.pointerId);
  paint();
};
// The window goes while he draws, and he lets go elsewhere.
document.onvisibilitychange = () => [...begun.keys()].forEach(finish);
paper.onchange = () => {
  zembraApp.sendPalette(JSON.stringify({paper: paper.value}));
  paint();
};
document.getElementById('clear').onclick = () => {
  if (strokes.length > 0 && !confirm('Clear all drawings, also those of the others?'))
    return;
  zembraApp.clearFootpath();
  clearSheet();
};

zembraApp.nativePalette.connect(state => {
  paper.value = JSON.parse(state).paper;
  paint();
});
zembraApp.nativeFootpath.connect(step => addStroke(JSON.parse(step)));
zembraApp.nativeClearFootpath.connect(clearSheet);
zembraApp.nativeAppDataGen.connect(() => {
  paper.value = 'squares';
  paper.onchange();
});
zembraApp.nativeClientInfo.connect(info => {
  document.getElementById('who').textContent = JSON.parse(info).rosterlist.map(one => one.nickname).join(', ');
});

window.onresize = paint;
paint();
const askWhoIsHere = () => zembraApp.getClientInfo('roster', 'who');
askWhoIsHere();
setInterval(askWhoIsHere, 5000); // nobody tells who joins
zembraApp.loadFinish();
