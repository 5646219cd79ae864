#pragma once

#include <QFile>

#include <memory>

#include <sys/types.h>

// A copy of a document, in memory, with what stands in the fields of its form as part of the pages, since Qt
// PDF draws all but that. Another process makes it while this one reads the document itself.
class FilledFields final
{
public:
    explicit FilledFields(const QString &file);
    ~FilledFields();
    Q_DISABLE_COPY(FilledFields)

    std::unique_ptr<QFile> takeCopy(); // null for a document without such fields, or a damaged one

private:
    bool isDone();

    std::unique_ptr<QFile> m_copy;
    pid_t m_child = -1;
};
