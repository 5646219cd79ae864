#pragma once

// Pictures of homework, exercises and exams that no list names any more. Before anybody asks for them.
void removeReplacedUploads();
