#pragma once

// The pictures are there as soon as a program is linked to this library; the texts need this call, after the
// application object was made and before the first window.
void installHostTexts();
