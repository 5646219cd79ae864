// The course of the class. What it shows follows the activity's status, which all pages of the class share.
'use strict';

const Overview = 0, Answering = 1, Testing = 2, Ended = 3, Explaining = 4, Reviewing = 5;
const ExamType = 3, AnswerSheet = 7;
const activities = [
  {id: '1', type: 1, title: 'Angles', kind: 'Exercise', status: Answering,
    question: 'Two angles of a triangle measure 50° and 60°. How large is the third one, and why?'},
  {id: '2', type: AnswerSheet, title: 'Areas', kind: 'Test', status: Testing,
    question: 'A field is 40 m long and 25 m wide. How much fence does it need, and how large is it?'},
  {id: '3', type: ExamType, title: 'Proofs', kind: 'Exam', status: Testing,
    question: 'Prove that the diagonals of a rhombus stand at right angles to each other.'},
];

const at = (id) => document.getElementById(id);
const make = (tag, text, press) => {
  const element = document.createElement(tag);
  element.textContent = text;
  element.onclick = press || null;
  return element;
};

const page = JSON.parse(lmsWidget.getPageInfo());
const leads = [3, 4].includes(page.role); // a teacher or an assistant
let now = {}; // the activity's status
let persons = []; // who may explain beside those who have answered
let answers = [];

// --- The class

const mayAnswer = (status) => [Answering, Testing].includes(status);

function take(text) {
  const {activityId, activityType, status, passThrough} = JSON.parse(text).activitiesStatus[0];
  if (mayAnswer(now.status) && !mayAnswer(status) && at('answer').value && !at('state').textContent)
    handIn(); // time is up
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
    const does = {
      activityStatusChanged: () => take(value),
      onlineTeacherLikePersonChanged: () => showPersons(value),
      reloadMainWidget: refresh,
      reloadPage: () => {
        lmsWidget.reloadPageReceived();
        refresh();
      },
      pictures: () => {
        at('marked').textContent = `${JSON.parse(value).length} pictures are marked`;
      },
      exam: () => {
        at('marked').textContent = `${JSON.parse(value).questionList.length} questions are marked`;
      },
    };
    does[key]?.();
  },
};

// --- The service. It may be away for a moment: it runs in the teacher's program.

// Returns the answers, or null when it can't keep what it is told.
async function ask(fields) {
  const form = Object.entries({course: page.courseId, activity: now.activityId, ...fields})
    .map(([name, value]) => `${name}=${encodeURIComponent(value)}`).join('&');
  for (;;) {
    try {
      const reply = await fetch('/lms/app/answers',
        {method: 'POST', headers: {'Content-Type': 'application/x-www-form-urlencoded'}, body: form});
      const {error_info: result, data} = await reply.json();
      return result.errno === 1 ? data : null;
    } catch {
      await new Promise((resolve) => setTimeout(resolve, 500));
    }
  }
}

async function handIn() {
  const text = at('answer').value;
  at('state').textContent = 'Handing in …';
  const isKept = await ask({uid: page.uid, name: page.name, text});
  if (!isKept)
    at('state').textContent = 'This could not be handed in. Please try again.';
  else if (at('answer').value === text) // else he has gone on writing
    at('state').textContent = 'Handed in';
}

async function refresh() {
  if (now.activityId === '0')
    return;
  answers = await ask({}) || answers;
  drawAnswers();
}

// --- What shows

function showPersons(text) {
  persons = JSON.parse(text).teacherLikePersons;
  at('present').textContent = persons.map((person) => person.name).join(', ');
  drawAnswers();
}

function start(activity) {
  now.activityId = activity.id;
  ask({clear: 1});
  report({activityType: activity.type, status: activity.status, passThrough: '', selectedExplainerId: '0'});
}

function drawAnswers() {
  const seesAll = leads || now.status === Explaining;
  const mayLetExplain = mayReport();
  const line = (uid, name, text) => {
    const item = make('li', '');
    item.append(make('b', name), make('span', text));
    if (mayLetExplain && uid !== page.uid && [Ended, Explaining].includes(now.status))
      item.append(make('button', 'Let explain', () => letExplain(uid)));
    return item;
  };
  const others = persons.filter((person) => person.uid !== page.uid && !answers.some(({uid}) => uid === person.uid));
  at('answers').replaceChildren(...!seesAll ? [] : [...answers.map(({uid, name, text}) => line(uid, name, text)),
    ...now.status === Explaining ? others.map(({uid, name}) => line(uid, name, '')) : []]);
}

function drawTools() {
  const tools = {
    [Answering]: [['Discuss', () => letExplain(page.uid)], ['End', () => report({status: Ended})]],
    [Testing]: [['End', () => report({status: Ended})]],
    [Ended]: [['Discuss', () => letExplain(page.uid)], ['Review', () => report({status: Reviewing})]],
    [Explaining]: now.passThrough === page.uid ? [] : [['Give back', giveBack]],
    [Reviewing]: [],
  }[now.status] || [];
  if (now.status !== Overview && now.status !== Testing)
    tools.push(['Back to the course', () => report({activityId: '0', activityType: -1, status: Overview, passThrough: ''})]);
  at('tools').replaceChildren(...mayReport() ? tools.map(([text, press]) => make('button', text, press)) : []);
}

function draw() {
  const activity = activities.find(({id}) => id === now.activityId);
  document.body.dataset.status = now.status;
  at('overview').hidden = Boolean(activity);
  at('task').hidden = !activity;
  drawTools();
  if (!activity)
    return;
  if (at('title').textContent !== activity.title) { // what he has typed belongs to one activity
    at('answer').value = '';
    at('state').textContent = '';
    at('marked').textContent = '';
  }
  at('title').textContent = activity.title;
  at('question').textContent = activity.question;
  at('own').hidden = leads || now.status === Explaining;
  at('answer').disabled = at('handIn').disabled = !mayAnswer(now.status);
  at('pictures').hidden = !mayReport();
  drawAnswers();
  refresh();
}

// --- The user and the other pages

window.addEventListener('message', ({data: message}) => {
  if (message.type === 'fact')
    at('welcome').textContent = `On the map: ${message.data.text}`;
});

at('handIn').onclick = handIn;
at('answer').oninput = () => {
  at('state').textContent = '';
};
at('link').onclick = (event) => {
  event.preventDefault();
  lmsWidget.openUrlInClassroom('/web/rocks.html');
};
at('pictures').onclick = () => {
  const files = [1, 2, 3].map((number) => `homework/page${number}.png`);
  if (now.activityType === ExamType) {
    myExam.openExamImages(JSON.stringify({examId: 1, questionId: 1, examStage: 1, index: 0, list: files}), true, 'exam');
  } else {
    lmsWidget.openHomeworkImages(files.map((id) => ({fileId: id, fileId_source: id, fileName: id.split('/').pop()})), 0,
      true, 'pictures', {workId: 1}, false);
  }
};
at('welcome').textContent = leads ? 'Start one of the activities.' : `Hello ${page.name}. Your teacher starts the activities.`;
for (const activity of activities) {
  const card = make('div', '');
  card.className = 'card';
  card.append(make('h2', activity.title), make('p', activity.kind));
  if (leads)
    card.append(make('button', 'Start', () => start(activity)));
  at('activities').append(card);
}
if (leads) {
  const card = make('div', '');
  card.className = 'card';
  card.append(make('h2', 'Map'), make('p', 'Where our triangles come from'), make('button', 'Open', () =>
    ImMainPageWidget.openWindow('page', 'map', {url: '/client/lmsbleach/map/', windowSize: '620*420',
      classroomSyncInfo: {syncFileId: 'SubStudyActivity', syncType: 29}})));
  at('activities').append(card);
}
take(lmsWidget.getActivitiesStatus());
showPersons(lmsWidget.getOnlineTeacherLikePerson());
setInterval(() => leads && refresh(), 2000);
