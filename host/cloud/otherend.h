#pragma once

class QTcpSocket;

// Everybody who is signed in on this computer reaches 127.0.0.1. The system knows whose program is at the
// other end. False also when it has closed.
bool isOfThisUser(const QTcpSocket &socket);
