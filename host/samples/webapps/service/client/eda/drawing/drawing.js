// All members draw on one sheet. The paper is the state that the class shares, each stroke is a step.
const sheet = document.getElementById('sheet');
const paper = document.getElementById('paper');
const pens = document.getElementById('pens');
const colors = ['#d63a3a', '#2e7dd1', '#2c9c56', '#333333'];
const NoticeMs = 10000;
const grid = 0.05; // places are shares of the sheet's width, so that they mean the same in every window
const finished = document.createElement('canvas');
let isFinished = false; // it shows all strokes
let strokes = [];
const begun = new Map(); // strokes by pointer: several may draw on one touch screen
let color = colors[zembraApp.uid() % colors.length];

function line(context, points) {
  context.beginPath();
  for (const [x, y] of points)
    context.lineTo(x * sheet.width, y * sheet.width);
  context.stroke();
}

function paintStroke(context, {color, points}) {
  context.lineWidth = 0.005 * sheet.width;
  context.lineCap = context.lineJoin = 'round';
  context.strokeStyle = color;
  line(context, points);
}

// The paper with all finished strokes, which aren't painted anew with each move of a pen.
function drawFinished() {
  Object.assign(finished, {width: sheet.width, height: sheet.height});
  const context = finished.getContext('2d');
  const height = sheet.height / sheet.width;
  context.strokeStyle = '#cfdcea';
  if (paper.value !== 'plain')
    for (let y = grid; y < height; y += grid)
      line(context, [[0, y], [1, y]]);
  if (paper.value === 'squares')
    for (let x = grid; x < 1; x += grid)
      line(context, [[x, 0], [x, height]]);

  strokes.forEach(stroke => paintStroke(context, stroke));
  isFinished = true;
}

function draw() {
  const ratio = window.devicePixelRatio;
  sheet.width = sheet.clientWidth * ratio;
  sheet.height = sheet.clientHeight * ratio;
  if (!sheet.width || !sheet.height)
    return; // its window is still to open
  if (!isFinished || finished.width !== sheet.width || finished.height !== sheet.height)
    drawFinished();
  const context = sheet.getContext('2d');
  context.drawImage(finished, 0, 0);
  begun.forEach(stroke => paintStroke(context, stroke));
}

// Once for all that changes within a frame.
let nextPicture;
function paint() {
  cancelAnimationFrame(nextPicture);
  nextPicture = requestAnimationFrame(draw);
}
function paintAnew() {
  isFinished = false;
  paint();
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
  if (isFinished && strokes[strokes.length - 1] === stroke) {
    paintStroke(finished.getContext('2d'), stroke);
    paint();
  } else {
    paintAnew();
  }
}

// Another member's clock may be ahead: a stroke drawn over that member's lies on top all the same.
function shareStroke(stroke) {
  stroke.at = Math.max(Date.now(), (strokes[strokes.length - 1]?.at || 0) + 1);
  addStroke(stroke);
  zembraApp.sendFootpath(JSON.stringify(stroke));
}

function clearSheet() {
  strokes = [];
  paintAnew();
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
// The window closes while somebody draws: the release goes to another one.
document.onvisibilitychange = () => [...begun.keys()].forEach(finish);
paper.onchange = () => {
  zembraApp.sendPalette(JSON.stringify({paper: paper.value}));
  paintAnew();
};
document.getElementById('clear').onclick = () => {
  if (strokes.length > 0 && !confirm('Clear all drawings, also those of the others?'))
    return;
  if (strokes.length > 0)
    zembraApp.sendFootpath(JSON.stringify({clearedBy: zembraApp.nickname(), at: Date.now()}));
  zembraApp.clearFootpath();
  clearSheet();
};

zembraApp.nativePalette.connect(state => {
  paper.value = JSON.parse(state).paper;
  paintAnew();
});
zembraApp.nativeFootpath.connect(text => {
  const step = JSON.parse(text);
  if (step.clearedBy)
    tellCleared(step);
  else
    addStroke(step);
});
zembraApp.nativeClearFootpath.connect(clearSheet);
zembraApp.nativeAppDataGen.connect(() => {
  paper.value = 'squares';
  paper.onchange();
});
let noticeTimer;
function tellCleared({clearedBy, at}) {
  if (Date.now() - at > NoticeMs) // this window has only just opened
    return;
  clearTimeout(noticeTimer);
  const notice = document.getElementById('notice');
  notice.textContent = `${clearedBy} has cleared the drawings`;
  noticeTimer = setTimeout(() => { notice.textContent = ''; }, NoticeMs);
}

zembraApp.nativeClientInfo.connect(info => {
  document.getElementById('who').textContent = JSON.parse(info).rosterlist.map(one => one.nickname).join(', ');
});

window.onresize = paint;
paint();
const askWhoIsHere = () => zembraApp.getClientInfo('roster', 'who');
askWhoIsHere();
setInterval(askWhoIsHere, 5000); // there is no message when somebody joins
zembraApp.loadFinish();
