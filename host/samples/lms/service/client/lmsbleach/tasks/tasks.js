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

// As the learning management system keeps homework: a record for each picture.
function homeworkPictures(box) {
  let list = pages.map((id) => ({fileId: id, fileId_source: id, fileName: id.split('/').pop()}));
  list[0].markInfo = {files: [{fileId: '999999', fileName: 'Well done, Mia.txt'}]};
  const source = ({fileId, baseInfo}) => baseInfo?.localThumb ? `data:image/jpeg;base64,${baseInfo.localThumb}` : `/${fileId}`;
  const open = (index) => lmsWidget.openHomeworkImages(list, index, true, 'homework', {homeworkId: '1', studentId: '1002'}, false);
  const show = () => showPictures(box, list.map(source), open);
  editors.homework = (text) => {
    list = JSON.parse(text);
    show();
  };
  editors.reloadPage = () => {
    lmsWidget.reloadPageReceived();
    show();
  };
  show();
}

// As it keeps exams: the addresses of the pictures that answer a question.
function examPictures(box, question, list) {
  const open = (index) => myExam.openExamImages(
    JSON.stringify({examId: 1, questionId: question, examStage: 1, index, list}), true, 'exam');
  const show = () => showPictures(box, list.map((path) => `/${path}`), open);
  const takeExam = editors.exam;
  editors.exam = (text) => {
    takeExam?.(text);
    const saved = JSON.parse(text).questionList.find(({questionId}) => questionId === question);
    for (const {index, imgUrl} of saved?.imgList || [])
      list[index] = imgUrl.replace(/^\//, '');
    show();
  };
  show();
}

window.kvoClientAPI = {callback: (key, value) => editors[key]?.(value)};
