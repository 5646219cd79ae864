/*
 * Looks up a function by name in a shared library, which stays loaded so that the address remains
 * valid.
 */
#include "latefunction.h"

#include <QtGlobal>

#include <dlfcn.h>

void *loadFunction(const char *library, const char *name)
{
    void *const loaded = dlopen(library, RTLD_LAZY); // the same one each time
    void *const function = loaded ? dlsym(loaded, name) : nullptr;
    if (!function)
        qFatal("%s", dlerror());
    return function;
}
