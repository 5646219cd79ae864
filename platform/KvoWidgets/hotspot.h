#pragma once

// Whether this computer offers a wireless network of its own, which devices can join.
bool hasOwnHotspot();
