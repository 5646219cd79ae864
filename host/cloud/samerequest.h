#pragma once

#include "cloudmessages.h"

// A client whose answer was lost asks again, by the same id. What makes a file makes one then: the client
// gets the first answer once more, also from the next cloud.
namespace SameRequest {

CloudAnswer once(const CloudRequest &request, const std::function<CloudAnswer()> &perform);

} // namespace SameRequest
