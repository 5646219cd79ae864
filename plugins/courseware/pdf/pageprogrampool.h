#pragma once

class QProcess;

// The programs that read documents. Starting one takes longer than reading most documents, so one always
// waits.
namespace PageProgramPool {

void prepare();
QProcess *take(); // it runs, or says by its signals that it can't
void end(QProcess *program); // at once, without waiting

} // namespace PageProgramPool
