// Pictures with a pupil's answers. A click opens them in the client's editor, and they come back with what was
// written on them.
'use strict';

const pages = [1, 2, 3].map((number) => `homework/page${number}.png`);
const editors = {}; // what does the client answer with, by the key that it gets

function showPictures(box, sources, open) {
  box.replaceChildren(...sources.map((source, index) => {
    const picture = document.createElement('img');
    picture.src = source;
    picture.onclick = () => open(index);
    return picture;
  }));
}

function tellBelow(box) {
  const state = document.createElement('p');
  box.after(state);
  return (text) => { state.textContent = text; };
}

async function homeworkPictures(box) {
  const tell = tellBelow(box);
  const originals = homeworkRecords('homework', pages);
  originals[0].markInfo = {files: [{fileId: '999999', fileName: 'Well done, Mia.txt'}]};
  const fetchList = () => correctedPictures('homework', originals);
  let list = await fetchList();
  const address = (fileId) => pages.includes(fileId) ? `/${fileId}` : `/uploads/${fileId}`;
  const source = ({fileId, baseInfo}) => baseInfo?.localThumb ? `data:image/jpeg;base64,${baseInfo.localThumb}` : address(fileId);
  const open = async (index) => { // another teacher may have written on some of them
    list = await fetchList();
    lmsWidget.openHomeworkImages(forEditor(list, originals), index, true, 'homework', {homeworkId: '1', studentId: '1002'}, false);
  };
  const show = () => showPictures(box, list.map(source), open);
  editors.homework = (text) => {
    const written = writtenOn(text, originals);
    list = withNewer(list, written);
    if (written.some(Boolean))
      saveMarks('homework', written, tell);
    show();
  };
  editors.reloadPage = () => {
    lmsWidget.reloadPageReceived();
    show();
  };
  show();
}

// As the learning management system keeps exams: the addresses of the pictures that answer a question.
async function examPictures(box, question, originals) {
  const tell = tellBelow(box);
  const work = `question ${question}`;
  let list = await correctedPictures(work, originals);
  const open = async (index) => {
    list = await correctedPictures(work, originals);
    myExam.openExamImages(examOf(0, question, list, originals, index), true, 'exam');
  };
  const show = () => showPictures(box, list.map((path) => `/${path}`), open);
  const takeExam = editors.exam;
  editors.exam = (text) => {
    takeExam?.(text);
    const written = writtenOnInExam(text, question, originals);
    list = withNewer(list, written);
    if (written.some(Boolean))
      saveMarks(work, written, tell);
    show();
  };
  show();
}

window.kvoClientAPI = {callback: (key, value) => editors[key]?.(value)};
