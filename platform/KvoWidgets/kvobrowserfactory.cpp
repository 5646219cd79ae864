/*
 * Passes all but the browser type on to a new KvoWebView, owned by the returned pointer.
 */
#include "kvobrowserfactory.h"

#include "kvowebview.h"

std::unique_ptr<KvoWebViewInterface> KvoBrowserFactory::create(
    int, QWidget *parent, bool first, bool second, bool third, bool fourth, int frameRate)
{
    return std::make_unique<KvoWebView>(parent, first, second, third, fourth, frameRate);
}
