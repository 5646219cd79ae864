#pragma once

// The client keeps lists of the web applications that courseware may name in its data folder, where the
// plugin reads them.
namespace WebAppList {

void bringUpToDate();

} // namespace WebAppList
