#pragma once

#include <QString>

// Files on this computer that may come from anybody. A document opens in the user's program for it. Programs,
// scripts and shortcuts are never started: they are shown in their folder instead, and so is what has no
// program.
void openLocalFile(const QString &path);
bool isProgram(const QString &path);
void showInExplorer(const QString &path);

// What a dialog offers that saves such a file: those with that suffix, then all. The suffix may be empty.
QString saveFilterFor(const QString &suffix);
