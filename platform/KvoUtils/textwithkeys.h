#pragma once

class QWidget;

// What somebody writes in while that widget has the keys. Null: its keys are no letters, so that they may
// turn pages, and go to the window that comes to the front.
QWidget *textWithKeys(QWidget *focused);

// A page that is still loading, and keeps for its text what is typed meanwhile.
void setKeepsLetters(QWidget *page, bool keeps);
