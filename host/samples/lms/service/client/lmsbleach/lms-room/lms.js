// The course of the class. What it shows follows the activity's status, which all pages of the class share.
'use strict';

const Overview = 0, Answering = 1, Testing = 2, Ended = 3, Explaining = 4, Reviewing = 5;
const ExamType = 3, AnswerSheet = 7;
const DraftMs = 1000;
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
let answers = []; // of all
let asking = 0; // questions for them that are under way
const answerTo = {}; // a student's own ones, by activity
let mine; // the one to what shows

// --- The class

const mayAnswer = (status) => [Answering, Testing].includes(status);
const seesAll = () => leads || now.status === Explaining;

function take(text) {
  const {activityId, activityType, status, passThrough} = JSON.parse(text).activitiesStatus[0];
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

// --- The student's answer

// To one activity: "text" is what was handed in, "draft" what was written since, "time" when. It is sent until the service
// has it, whatever shows by then. When time is up, the draft counts if nothing was handed in.
class Answer {
  constructor(activity) {
    this.activity = activity;
    this.name = `answer ${page.courseId} ${activity}`;
    this.own = {time: 0, ...lmsWidget.unsent(this.name)}; // an earlier page may have left some
    this.kept = {...this.own}; // what the service has, as far as this page knows: "own" goes on from it
    this.sync();
  }

  write(changes) {
    // The clock of the student's other computer may be ahead.
    this.own = {...this.own, ...changes, time: Math.max(Date.now(), this.own.time + 1, this.kept.time + 1)};
    lmsWidget.keepUnsent(this.name, this.own);
    this.sync();
    this.show();
  }

  // A slow service gets one after the other, and what is still being written once a second.
  async sync() {
    if (this.isAsking)
      return;
    this.isAsking = true;
    for (;;) {
      const isUrgent = new Promise((resolve) => { this.hurry = resolve; });
      const sent = this.own;
      const news = sent === this.kept ? {} : {...sent, name: page.name, seen: this.kept.time};
      const given = await askService('answers', {...news, activity: this.activity, uid: page.uid});
      this.isRefused = !given;
      if (given)
        this.hear(given[0] || {time: 0}, sent);
      this.show();
      if (this.own === this.kept)
        break;
      await Promise.race([untilNextTry(DraftMs), isUrgent]);
    }
    this.isAsking = false;
  }

  // The service takes only what goes on from what it has. Else the student has written on another computer meanwhile.
  hear(theirs, sent) {
    const isNews = theirs.time !== sent.time && theirs.time > this.kept.time;
    const hasWritten = this.own.time > this.kept.time;
    const isLeft = document.hidden && theirs.time > this.own.time; // the student has gone on in another page
    this.kept = theirs;
    if (isNews && hasWritten && !isLeft) {
      const [other, text] = [theirs, this.own].map(({text, draft}) => draft ?? text ?? '');
      const both = text.includes(other) ? text : [other, text].filter(Boolean).join('\n');
      this.write(this.own.draft === undefined ? {text: both} : {text: theirs.text, draft: both});
    } else if (theirs.time >= this.own.time) {
      this.own = theirs;
      if (lmsWidget.unsent(this.name).time <= theirs.time) // else another page has gone on
        lmsWidget.keepUnsent(this.name, {});
    }
  }

  // After each change of the answer or of the activity.
  show() {
    if (this !== mine)
      return;
    const {text, draft} = this.own;
    const isOver = !mayAnswer(now.status);
    const isSent = this.own === this.kept;
    const shown = isOver && isSent ? text ?? draft : draft ?? text;
    at('answer').value = shown ?? '';
    const later = shown !== draft && draft ? `. What you wrote later is below it: “${draft}”` : '';
    const isHandedIn = shown !== undefined && (isOver || draft === undefined);
    at('state').textContent = !isHandedIn ? '' : isSent ? `Handed in${later}`
      : this.isRefused ? 'Not handed in yet. Trying again …' : 'Handing in …';
  }
}

// Of all whose answer counts by now.
const askForAnswers = (activity) => askService('answers', {activity, over: mayAnswer(now.status) ? undefined : 1});

async function refreshAll() {
  const activity = now.activityId;
  const given = await askForAnswers(activity);
  if (!given || activity !== now.activityId || JSON.stringify(given) === JSON.stringify(answers))
    return; // somebody may be pressing a button there
  answers = given;
  drawAnswers();
}

// A student gets only his own answer. While a student explains, all see the answers of all.
async function refresh() {
  if (mayAnswer(now.status))
    mine?.sync();
  if (!seesAll() || now.activityId === '0' || document.hidden)
    return;
  ++asking;
  await refreshAll();
  --asking;
}

// A student may go on writing on another computer. A slow service isn't asked again before it has answered.
function follow() {
  if (now.status === Explaining && mayReport() !== hadTools)
    draw();
  if (!asking && !document.hidden)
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

// Another teacher may have started one while the service was asked.
const begin = (activity, status) => now.status === Overview && report({activityId: activity.id,
  activityType: activity.type, status, passThrough: '', selectedExplainerId: '0'});

// What was handed in before stays, unless the teacher says otherwise.
async function start(activity, button, before) {
  button.disabled = true;
  const given = await askForAnswers(activity.id);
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
      askForAnswers(activity.id).then((given) => tellAnswers(before, given));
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
  answers = [];
  at('marked').textContent = '';
  mine = answerTo[activity.id];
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
  mine?.show();
  drawAnswers();
  refresh();
}

// --- The user and the other pages

window.addEventListener('message', ({data: message}) => {
  if (message.type === 'fact')
    at('welcome').textContent = `On the map: ${message.data.text}`;
});

at('handIn').onclick = () => {
  mine.hurry(); // the student may close the program now
  mine.write({text: at('answer').value, draft: undefined});
};
at('answer').oninput = () => mine.write({draft: at('answer').value});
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
for (const {id} of leads ? [] : activities)
  answerTo[id] = new Answer(id);
take(lmsWidget.getActivitiesStatus());
showPersons(lmsWidget.getOnlineTeacherLikePerson());
setInterval(follow, 2000);
document.addEventListener('visibilitychange', () => document.hidden || refresh());
