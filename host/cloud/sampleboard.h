#pragma once

class QString;

// A board of two pages, as a teacher leaves it behind.
bool writeBoard(const QString &path);
