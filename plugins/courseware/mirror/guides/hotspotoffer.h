#pragma once

#include <QString>

// The wireless network of this computer, for devices that are in no other.

// Whether it has a display that offers one, and the user lets it.
bool isHotspotOffered();
QString hotspotName();
QString hotspotPassword();
