#pragma once

#include <QFile>

#include <memory>

// A copy of the document, in memory, with what stands in the fields of its form as part of the pages, since
// Qt PDF draws all but that. Null for a document without such fields, or a damaged one.
std::unique_ptr<QFile> withFilledFields(const QString &file);
