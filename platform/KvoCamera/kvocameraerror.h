#pragma once

// Why screens can't be received.
enum class KvoCameraError { NoPort = 1 };
