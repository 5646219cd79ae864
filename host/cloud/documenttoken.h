#pragma once

#include "cloudmessages.h"

#include <QJsonObject>

// What the client's signed token says of who asks for an online document, as long as the token holds; else
// empty.
QJsonObject documentToken(const CloudRequest &request);
