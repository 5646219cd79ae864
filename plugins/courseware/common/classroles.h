#pragma once

// Who the local member is to the windows of the class.
namespace ClassRoles {

bool isStudentLike(); // a student or an auditor
// One of those without authority: his windows follow the others', and he can't change whether they do.
bool onlyFollows();
// Whether the class follows: for teachers, assistants and group leaders, and anybody outside a class.
bool maySwitchSync();

// The teacher in the master room of a class of two: what he opens closes the others' pages and pictures.
bool teachesInMasterRoom();

} // namespace ClassRoles
