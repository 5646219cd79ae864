// The course of the class. What it shows follows the activity's status, which all pages of the class share.
'use strict';

const Overview = 0, Answering = 1, Testing = 2, Ended = 3, Explaining = 4, Reviewing = 5;
const ExamType = 3, AnswerSheet = 7;
const DraftMs = 500;
const NotTaken = 'Not handed in yet.';
const activities = [
  {id: '1', type: 1, title: 'Angles', kind: 'Exercise', status: Answering,
    question: 'Two angles of a triangle measure 50° and 60°. How large is the third one, and why?'},
  {id: '2', type: AnswerSheet, title: 'Areas', kind: 'Test', status: Testing,
    question: 'A field is 40 m long and 25 m wide. How much fence does it need, and how large is it?'},
  {id: '3', type: ExamType, title: 'Proofs', kind: 'Exam', status: Testing,
    question: 'Prove that the diagonals of a rhombus stand at right angles to each other.'},
];

const at = (id) => document.getElementById(id);
// A double click presses once: its second half would meet the button that has come in this one's place.
const make = (tag, text, press) => {
  const element = document.createElement(tag);
  element.textContent = text;
  element.onclick = press && ((event) => event.detail < 2 && press(event));
  return element;
};

const leads = [3, 4].includes(page.role); // a teacher or an assistant
let now = {}; // the activity's status
let persons = []; // others who may explain, beside those who have answered
let answers = [];
let asking = 0; // questions for them that are under way

// The student's own answer
let answering = ''; // the activity that it belongs to
let kept = {}; // as the service has it
let written = 0; // when the student wrote what stands there, perhaps on another computer
let wanted = 0; // what "written" was when the student handed it in
let seen; // what "written" was when this page came into sight, until the service has told what it has
let drafting = 0; // counts the changes since: only the last one is sent
let isSending = false;

// --- The class

const mayAnswer = (status) => [Answering, Testing].includes(status);
const seesAll = () => leads || now.status === Explaining;

// Time is up: what stands there is the answer, but replaces none that the student has handed in.
const isAnswer = () => kept.text === undefined || written === wanted;

function take(text) {
  const {activityId, activityType, status, passThrough} = JSON.parse(text).activitiesStatus[0];
  const isOver = !mayAnswer(status) || String(activityId) !== now.activityId; // this page may have been without a line meanwhile
  if (mayAnswer(now.status) && isOver && isAnswer() && at('answer').value !== (kept.text || ''))
    handIn();
  now = {activityId: String(activityId), activityType, status, passThrough};
  draw();
}

// What the class follows only when whoever shows this page may operate its window; else take() brings back what holds.
function report(changes) {
  now = {...now, ...changes};
  lmsWidget.activityStatusChange(JSON.stringify(now));
  delete now.activityEndStatus;
  draw();
}

// A student who explains may operate the window only if the teacher has allowed it.
const mayReport = () => leads || (now.status === Explaining && JSON.parse(lmsWidget.getPageInfo()).isAuthorized);

const letExplain = (uid) => report({status: Explaining, selectedExplainerId: uid, passThrough: now.passThrough || page.uid});
const giveBack = () => report({status: Explaining, selectedExplainerId: now.passThrough, activityEndStatus: 1});

window.kvoClientAPI = {
  callback(key, value) {
    const [what, activity] = key.split(' ');
    const does = {
      activityStatusChanged: () => take(value),
      onlineTeacherLikePersonChanged: () => showPersons(value),
      reloadMainWidget: refresh,
      reloadPage: () => {
        lmsWidget.reloadPageReceived();
        refresh();
      },
      pictures: () => keepHomework(activity, value),
      exam: () => keepExam(activity, value),
    };
    does[what]?.();
  },
};

// --- The service

const nameOfUnsent = (activity) => `answer ${page.courseId} ${activity}`;

// What the service hasn't taken stays on this computer. It keeps what the student has written later on another one.
async function send(kind) {
  const activity = answering;
  if (seen !== undefined && !await refreshOwn()) // it would replace what was written on another computer
    return false;
  if (activity !== answering)
    return false;
  const text = at('answer').value;
  const counts = mayAnswer(now.status) || isAnswer();
  const given = await askService('answers',
    {activity, uid: page.uid, name: page.name, time: written, [counts ? kind : 'draft']: text});
  if (!given?.length)
    return false;
  const name = nameOfUnsent(activity);
  if (lmsWidget.unsent(name).text === text) // else the student has gone on writing
    lmsWidget.keepUnsent(name, {});
  if (activity === answering)
    hear(given[0]);
  return true;
}

async function handIn() {
  ++drafting; // a draft that comes later would pass for a newer one
  const activity = answering;
  const before = written;
  if (mayAnswer(now.status) || !at('state').textContent.startsWith(NotTaken))
    at('state').textContent = 'Handing in …';
  if (await send('text') || activity !== answering)
    return;
  keepDraft();
  if (written === before) // else the student has gone on writing
    at('state').textContent = `${NotTaken} ${mayAnswer(now.status) ? 'Please try again.' : 'Trying again …'}`;
}

// The clock of the student's other computer may be ahead: what is written here comes after what was read from there.
function noteWriting() {
  written = Math.max(Date.now(), written + 1, (kept.time || 0) + 1);
}

function keepHere() {
  lmsWidget.keepUnsent(nameOfUnsent(answering), {text: at('answer').value, time: written});
  keepDraft();
}

// For when the program ends.
async function keepDraft() {
  const draft = ++drafting;
  await untilNextTry(DraftMs);
  if (draft !== drafting)
    return;
  const text = at('answer').value;
  if (!mayAnswer(now.status) && isAnswer()) { // time was up, and the service away
    if (text !== (kept.text || ''))
      handIn();
  } else if (isSending) { // a slow service gets one after the other
    keepDraft();
  } else if (seen === undefined && text === (kept.draft ?? kept.text ?? '')) {
    lmsWidget.keepUnsent(nameOfUnsent(answering), {});
  } else {
    isSending = true;
    const activity = answering;
    const isKept = await send('draft');
    isSending = false;
    if (!isKept && activity === answering)
      keepDraft();
  }
}

// The student's answer as the service has it: it may have come from another computer.
function hear(own) {
  const before = seen;
  seen = undefined;
  if (!own || own.time < kept.time) // an answer that comes late
    return;
  kept = own;
  const text = own.draft ?? own.text ?? '';
  const mine = at('answer').value;
  if (before < written && before < own.time) { // written here before the other text was seen
    if (!mine.includes(text))
      at('answer').value = `${text}\n${mine}`;
    noteWriting();
    keepHere();
  } else if (!written || own.time > written || (own.time === written && mine !== text)) { // the last: it was deleted
    written = own.time || 0;
    at('answer').value = text;
    at('state').textContent = '';
    lmsWidget.keepUnsent(nameOfUnsent(answering), {});
  }
  if (own.draft === undefined && at('answer').value === own.text)
    at('state').textContent = 'Handed in';
  else if (own.draft !== undefined && !mayAnswer(now.status)) { // time was up meanwhile
    if (isAnswer())
      handIn();
    else if (own.time === written) // else the last words are still on their way
      showAnswer();
  }
}

function showAnswer() {
  at('answer').value = kept.text;
  at('state').textContent = kept.draft ? `Handed in. What you wrote later is below it: “${kept.draft}”` : 'Handed in';
}

async function refreshOwn() {
  const activity = answering;
  const given = await askService('answers', {activity, uid: page.uid});
  if (!given || activity !== answering)
    return false;
  if (!seesAll())
    answers = given;
  hear(given[0]);
  return true;
}

async function refreshAll() {
  const activity = now.activityId;
  const given = await askService('answers', leads && !mayAnswer(now.status) ? {activity, over: 1} : {activity});
  if (!given || activity !== now.activityId || JSON.stringify(given) === JSON.stringify(answers))
    return; // somebody may be pressing a button there
  answers = given;
  drawAnswers();
}

// A student gets only his own answer. While a student explains, all see the answers of all.
async function refresh() {
  ++asking;
  if (seen !== undefined || (!seesAll() && answering))
    await refreshOwn();
  if (seesAll() && now.activityId !== '0' && !document.hidden)
    await refreshAll();
  --asking;
}

// A student may go on writing on another computer. A slow service isn't asked again before it has answered.
function follow() {
  if (now.status === Explaining && mayReport() !== hadTools)
    draw();
  if (!asking && !document.hidden && (seen !== undefined || seesAll() || mayAnswer(now.status)))
    refresh();
}

const files = [1, 2, 3].map((number) => `homework/page${number}.png`);
const workOf = (activity) => `activity ${activity}`;
const records = {}; // by activity
const recordsOf = (activity) => records[activity] ??= homeworkRecords(workOf(activity), files);

// They come back under the key. Another activity may show by then.
async function openPictures() {
  const {activityId, activityType} = now;
  at('marked').textContent = ''; // it spoke of those before
  if (activityType === ExamType) {
    const list = await correctedPictures(workOf(activityId), files);
    myExam.openExamImages(examOf(Number(activityId), 1, list, files, 0), true, `exam ${activityId}`);
  } else {
    const originals = recordsOf(activityId);
    const list = forEditor(await correctedPictures(workOf(activityId), originals), originals);
    lmsWidget.openHomeworkImages(list, 0, true, `pictures ${activityId}`, {workId: 1}, false);
  }
}

const keepPictures = (activity, pictures) => saveMarks(workOf(activity), pictures, (text) => {
  if (activity === now.activityId)
    at('marked').textContent = text;
});

const keepHomework = (activity, text) => keepPictures(activity, writtenOn(text, recordsOf(activity)));
const keepExam = (activity, text) => keepPictures(activity, writtenOnInExam(text, 1, files));

// --- What shows

function showPersons(text) {
  persons = JSON.parse(text).teacherLikePersons;
  at('present').textContent = persons.map((person) => person.name).join(', ');
  drawAnswers();
}

const begin = (activity, status) => report({activityId: activity.id, activityType: activity.type, status,
  passThrough: '', selectedExplainerId: '0'});

// What was handed in before stays, unless the teacher says otherwise.
async function start(activity, button, before) {
  button.disabled = true;
  const given = await askService('answers', {activity: activity.id});
  if (now.status !== Overview)
    return; // another teacher has started one
  if (!given?.length) {
    begin(activity, activity.status);
    return;
  }
  tellAnswers(before, given);
  button.replaceWith(make('button', 'Look at them', () => begin(activity, Ended)),
    make('button', 'Go on with them', () => begin(activity, activity.status)),
    make('button', 'Delete them and start', async () => {
      if (await askService('answers', {activity: activity.id, clear: 1}))
        begin(activity, activity.status);
    }));
}

function tellAnswers(place, given) {
  place.textContent = given?.length ? `Answers from before: ${given.length}` : '';
}

function drawCards() {
  const card = (title, text, ...buttons) => {
    const element = make('div', '');
    element.className = 'card';
    element.append(make('h2', title), make('p', text), ...leads ? buttons : []);
    return element;
  };
  const openMap = () => ImMainPageWidget.openWindow('page', 'map', {url: '/client/lmsbleach/map/', windowSize: '620*420',
    classroomSyncInfo: {syncFileId: 'SubStudyActivity', syncType: 29}});
  const cardOf = (activity) => {
    const before = make('p', '');
    if (leads)
      askService('answers', {activity: activity.id}).then((given) => tellAnswers(before, given));
    return card(activity.title, activity.kind, before, make('button', 'Start', ({target}) => start(activity, target, before)));
  };
  at('activities').replaceChildren(...activities.map(cardOf),
    ...leads ? [card('Map', 'Where our triangles come from', make('button', 'Open', openMap))] : []);
}

function drawAnswers() {
  const mayLetExplain = mayReport();
  const line = (uid, name, text, draft) => {
    const item = make('li', '');
    const answer = make('span', text);
    answer.dir = 'auto';
    if (draft && !mayAnswer(now.status))
      answer.append('\n', make('small', `Written later, and not handed in: ${draft}`));
    item.append(make('b', name), answer);
    if (mayLetExplain && uid !== page.uid && [Ended, Explaining].includes(now.status))
      item.append(make('button', 'Let explain', () => letExplain(uid)));
    return item;
  };
  const others = persons.filter((person) => ![page.uid, now.passThrough].includes(person.uid) // for that one there is "Give back"
    && !answers.some(({uid}) => uid === person.uid));
  at('answers').replaceChildren(...!seesAll() ? [] : [...answers.map(({uid, name, text, draft}) => line(uid, name, text, draft)),
    ...now.status === Explaining && mayLetExplain ? others.map(({uid, name}) => line(uid, name, '')) : []]);
}

let hadTools; // a student who explains may get the right to report meanwhile, or lose it

function drawTools() {
  hadTools = mayReport();
  const tools = {
    [Answering]: [['Discuss', () => letExplain(page.uid)], ['End', () => report({status: Ended})]],
    [Testing]: [['End', () => report({status: Ended})]],
    [Ended]: [['Discuss', () => letExplain(page.uid)], ['Review', () => report({status: Reviewing})]],
    [Explaining]: now.passThrough === page.uid ? [] : [['Give back', giveBack]],
    [Reviewing]: [],
  }[now.status] || [];
  if (now.status !== Overview && now.status !== Testing)
    tools.push(['Back to the course', () => report({activityId: '0', activityType: -1, status: Overview, passThrough: ''})]);
  at('tools').replaceChildren(...hadTools ? tools.map(([text, press]) => make('button', text, press)) : []);
}

function open(activity) {
  const {text = '', time = 0} = lmsWidget.unsent(nameOfUnsent(activity.id));
  answers = [];
  at('marked').textContent = '';
  if (leads)
    return;
  answering = activity.id;
  kept = {};
  written = seen = time;
  at('answer').value = text;
  at('state').textContent = '';
  if (time)
    keepDraft();
}

function draw() {
  const activity = activities.find(({id}) => id === now.activityId);
  document.body.dataset.status = now.status;
  at('overview').hidden = Boolean(activity);
  at('task').hidden = !activity;
  drawTools();
  if (!activity) {
    at('title').textContent = '';
    drawCards();
    return;
  }
  if (at('title').textContent !== activity.title) // what was typed belongs to one activity
    open(activity);
  at('title').textContent = activity.title;
  at('question').textContent = activity.question;
  at('role').textContent = {
    [Ended]: `The ${activity.kind.toLowerCase()} has ended.`,
    [Explaining]: `${page.name} explains. All see this page.`,
  }[now.status] || '';
  at('own').hidden = leads || now.status === Explaining;
  at('answer').disabled = at('handIn').disabled = !mayAnswer(now.status);
  at('pictures').hidden = !mayReport() || mayAnswer(now.status); // they would cover what the students write
  drawAnswers();
  refresh();
}

// --- The user and the other pages

window.addEventListener('message', ({data: message}) => {
  if (message.type === 'fact')
    at('welcome').textContent = `On the map: ${message.data.text}`;
});

at('handIn').onclick = async () => {
  const activity = answering;
  wanted = written; // time may be up before the service answers: then take() hands it in
  at('state').textContent = 'Handing in …';
  await refreshOwn(); // the student may have gone on writing on another computer just now
  if (activity !== answering || !mayAnswer(now.status))
    return;
  noteWriting();
  wanted = written;
  handIn();
};
at('answer').oninput = () => {
  noteWriting();
  at('state').textContent = '';
  keepHere();
};
at('answer').onkeydown = (event) => {
  if (event.key !== 'Tab' || event.shiftKey)
    return;
  event.preventDefault(); // else the next blank would hand in half an answer
  document.execCommand('insertText', false, '\t');
};
at('link').onclick = (event) => {
  event.preventDefault();
  lmsWidget.openUrlInClassroom('/web/triangles.html');
};
at('pictures').onclick = openPictures;
at('welcome').textContent = leads ? 'Start one of the activities.' : `Hello ${page.name}. Your teacher starts the activities.`;
take(lmsWidget.getActivitiesStatus());
showPersons(lmsWidget.getOnlineTeacherLikePerson());
setInterval(follow, 2000);
document.addEventListener('visibilitychange', () => {
  if (document.hidden)
    return;
  if (answering && mayAnswer(now.status))
    seen = seen ?? written;
  refresh();
});
