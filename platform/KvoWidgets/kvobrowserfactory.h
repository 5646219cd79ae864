#pragma once

#include "kvowebviewinterface.h"

#include <memory>

namespace KvoBrowserFactory {

// The arguments are those of KvoWebView; there is one type of browser. The view is a child of the parent, and
// goes with the pointer.
std::unique_ptr<KvoWebViewInterface> create(
    int browserType, QWidget *parent, bool, bool, bool, bool, int frameRate);

} // namespace KvoBrowserFactory
