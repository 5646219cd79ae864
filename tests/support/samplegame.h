#pragma once

#include <QString>

// A script that moves the sample game "Light the squares" to the state, and tells whether it did. It presses
// nothing: until the page has loaded, its moves would count as redirections.
inline QString moveOfSampleGame(const QString &state)
{
    return QStringLiteral("document.readyState === 'complete' && document.querySelector('#board button')"
                          " ? (location.hash = '%1', true) : false")
        .arg(state);
}
