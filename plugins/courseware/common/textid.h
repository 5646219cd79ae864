#pragma once

#include <QString>
#include <QtGlobal>

// The text of an "ID_…" in the user's language. Ask at the moment of use: a constant would keep the language
// that was installed when the library was loaded.
inline QString trId(const char *id)
{
    return qtTrId(id);
}
