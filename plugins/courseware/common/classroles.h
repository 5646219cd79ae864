#pragma once

// Who the local member is to the windows of the class.
namespace ClassRoles {

bool isStudentLike(); // a student or an auditor
// One of those without authority: his windows follow the others', and he can't change whether they do.
bool onlyFollows();
// Whether the class follows: for teachers, assistants and group leaders, and anybody outside a class.
bool maySwitchSync();

// Who turns, clears and closes what lies on the extended screen: the teacher. While none is in the class, its
// first assistant does, and outside a class anybody.
bool leadsExtendedScreen();

// The teacher in the master room of a class of two: what he opens closes the others' pages and pictures.
bool teachesInMasterRoom();

} // namespace ClassRoles
