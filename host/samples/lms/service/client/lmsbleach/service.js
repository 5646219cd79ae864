// What the service keeps for this course.
'use strict';

const page = JSON.parse((window.lmsWidget || window.myExam).getPageInfo());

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

// Undefined: the service refuses. It may be away for a moment, then it is asked again.
async function askService(what, fields) {
  const body = Object.entries({course: page.courseId, ...fields})
    .map(([name, value]) => `${name}=${encodeURIComponent(value)}`).join('&');
  for (;;) {
    try {
      const reply = await fetch(`/lms/app/${what}`,
        {method: 'POST', headers: {'Content-Type': 'application/x-www-form-urlencoded'}, body});
      const {error_info: {errno}, data} = reply.ok ? await reply.json() : {error_info: {}};
      return errno === 1 && Array.isArray(data) ? data : undefined;
    } catch {
      await untilNextTry(500);
    }
  }
}

const unkept = {}; // by work: pictures that the service hasn't taken yet

// Pictures with what was written on them: as the editor has given them back, or as they were.
async function correctedPictures(work, originals) {
  const corrected = await askService('corrections', {work});
  if (unkept[work])
    return unkept[work].slice();
  return corrected?.length ? corrected : originals;
}

// Nobody else has them, so it goes on until the service takes them, or newer ones come. Undefined then.
async function keepCorrections(work, pictures) {
  const newest = unkept[work] = pictures.slice();
  while (unkept[work] === newest) {
    const kept = await askService('corrections', {work, pictures: JSON.stringify(newest)});
    if (kept && unkept[work] === newest)
      delete unkept[work];
    if (kept)
      return kept;
    await untilNextTry(1000);
  }
  return undefined;
}

// As the learning management system keeps homework: a record for each picture.
const homeworkRecords = (ids) => ids.map((id) => ({fileId: id, fileId_source: id, fileName: id.split('/').pop()}));

// What comes back of an exam names only the pictures that were written on.
function takeExamReport(text, question, list) {
  const saved = JSON.parse(text).questionList.find(({questionId}) => questionId === question);
  for (const {index, imgUrl} of saved?.imgList || [])
    list[index] = imgUrl.replace(/^\//, '');
  return Boolean(saved);
}
