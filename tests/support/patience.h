#pragma once

#include <QTest>

// For what should happen: how long that takes on a machine at ten times its load. Every test includes this,
// so that also QTRY_VERIFY and its like wait as long. What should not happen has limits of its own.
constexpr int Patience = 60000; // ms

#undef QTRY_VERIFY
#undef QTRY_VERIFY2
#undef QTRY_COMPARE
#define QTRY_VERIFY(expression) QTRY_VERIFY_WITH_TIMEOUT((expression), Patience)
#define QTRY_VERIFY2(expression, message) QTRY_VERIFY2_WITH_TIMEOUT((expression), (message), Patience)
#define QTRY_COMPARE(expression, expected) QTRY_COMPARE_WITH_TIMEOUT((expression), expected, Patience)
