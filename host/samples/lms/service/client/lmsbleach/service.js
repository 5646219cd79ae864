// What the service keeps for this course.
'use strict';

const client = window.lmsWidget || window.myExam;
const page = JSON.parse(client.getPageInfo());

const EagerTries = 40;
const MostPauses = 32; // between two tries
let unseenTries = 0; // in vain, since the page went out of sight

const pause = (ms) => new Promise((resolve) => setTimeout(resolve, ms));

// Nobody waits for a page out of sight: it tries more and more seldom. Not at first, since it may end soon, with marks
// that nobody else has.
async function untilNextTry(ms) {
  if (document.hidden)
    ++unseenTries;
  let pauses = Math.min(2 ** (unseenTries - EagerTries), MostPauses);
  do
    await pause(ms);
  while (--pauses > 0 && document.hidden);
}

document.addEventListener('visibilitychange', () => {
  if (!document.hidden)
    unseenTries = 0;
});

const PatienceMs = 10000; // a line that breaks silently never answers

// Undefined: the service refuses. It may be away for a moment, then it is asked again.
async function askService(what, fields) {
  const body = Object.entries({course: page.courseId, ...fields}).filter(([, value]) => value !== undefined)
    .map(([name, value]) => `${name}=${encodeURIComponent(value)}`).join('&');
  for (;;) {
    const waiting = new AbortController();
    const patience = setTimeout(() => waiting.abort(), PatienceMs);
    try {
      const reply = await fetch(`/lms/app/${what}`, {method: 'POST', signal: waiting.signal,
        headers: {'Content-Type': 'application/x-www-form-urlencoded'}, body});
      const {error_info: {errno}, data} = reply.ok ? await reply.json() : {error_info: {}};
      return errno === 1 && Array.isArray(data) ? data : undefined;
    } catch {
      await untilNextTry(500);
    } finally {
      clearTimeout(patience);
    }
  }
}

const unkept = {}; // by work: the marks that the service hasn't taken yet, null for all other pictures
const nameOfUnkept = (work) => `corrections ${page.courseId} ${work}`; // on this computer, if the page ends before

const withNewer = (pictures, newer) =>
  Array.from({length: Math.max(pictures.length, newer.length)}, (_, index) => newer[index] || pictures[index] || null);

// Pictures with what was written on them: as the editor has given them back, or as they were. Behind them stands what
// came too late to replace what others have written since.
async function correctedPictures(work, originals) {
  const {marks: left} = client.unsent(nameOfUnkept(work));
  if (left && !unkept[work])
    await Promise.race([keepMarks(work, left), pause(2000)]); // it goes on if the service refuses them
  const corrected = await askService('corrections', {work}) || [];
  const written = (unkept[work] || []).map((mark) => mark && mark.picture);
  return withNewer(withNewer(originals, corrected), written);
}

const lastTime = (marks) => Math.max(0, ...(marks || []).map((mark) => mark ? mark.time : 0));

const keepCorrections = (work, pictures) =>
  keepMarks(work, pictures.map((picture) => picture && {picture, time: Date.now()}));

// Nobody else has them, so it goes on until the service takes them. One after the other: an older one that comes
// late would replace what was written since. Undefined: they go with those that are on their way.
async function keepMarks(work, marks) {
  const isUnderWay = Boolean(unkept[work]);
  unkept[work] = withNewer(unkept[work] || [], marks);
  client.keepUnsent(nameOfUnkept(work), {marks: unkept[work]});
  if (isUnderWay)
    return undefined;
  for (;;) {
    const newest = unkept[work];
    const kept = await askService('corrections', {work,
      pictures: JSON.stringify(newest.map((mark) => mark && mark.picture)),
      ages: JSON.stringify(newest.map((mark) => mark && Date.now() - mark.time))});
    if (kept && unkept[work] === newest) {
      delete unkept[work];
      if (lastTime(client.unsent(nameOfUnkept(work)).marks) <= lastTime(newest)) // else another page has gone on
        client.keepUnsent(nameOfUnkept(work), {});
      return kept;
    }
    if (!kept)
      await untilNextTry(1000);
  }
}

async function saveMarks(work, pictures, tell) {
  tell('Saving the marks …');
  if (await keepCorrections(work, pictures))
    tell('The marks are saved');
}

// As the learning management system keeps homework: a record for each picture. The client keeps what is written on one
// under the id of its source, which is another one in each work and course.
const homeworkRecords = (work, ids) => ids.map((id) => ({fileId: id, fileName: id.split('/').pop(),
  fileId_source: `${id}?${page.courseId} ${work}`}));

// The editor gives all of them back. Those that nobody has written on are as it got them.
const forEditor = (records, originals) => records.map((record, index) => {
  originals[index] ??= {...record, fileId_source: `${record.fileId_source.replace(/ \(\d+\)$/, '')} (${index})`};
  return {...record, fileId_source: originals[index].fileId_source, isAsBefore: true};
});
const writtenOn = (text, originals) => {
  const records = JSON.parse(text).filter(({isAsBefore}) => !isAsBefore);
  return originals.map((original) => records.find((record) => record.fileId_source === original.fileId_source) || null);
};

// For the client's editor of exam pictures: as they are now, and as the pupil has handed them in. Exams have numbers,
// below 2^31.
const examOf = (task, questionId, pictures, originals, index) => JSON.stringify({
  examId: Number(page.courseId) % 1e8 * 10 + task, questionId, examStage: 1, index,
  list: pictures.map((url, number) => ({url, source: originals[number]}))});

// What comes back of an exam names only the pictures that were written on.
function writtenOnInExam(text, question, originals) {
  const list = originals.map(() => null);
  const saved = JSON.parse(text).questionList.find(({questionId}) => questionId === question);
  for (const {index, imgUrl} of saved?.imgList || [])
    list[index] = imgUrl.replace(/^\//, '');
  return list;
}
