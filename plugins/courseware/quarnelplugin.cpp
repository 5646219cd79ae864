#include "quarnelplugin.h"

bool QuarnelPlugin::load()
{
    return true;
}
