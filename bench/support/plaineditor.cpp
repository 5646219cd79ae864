#include "plaineditor.h"

#include <QFile>

QByteArray plainEditorPage(const QByteArray &text, const char *script)
{
    QFile editor(QStringLiteral("/usr/share/javascript/codemirror/lib/codemirror.js"));
    QFile style(QStringLiteral("/usr/share/javascript/codemirror/lib/codemirror.css"));
    if (!editor.open(QIODevice::ReadOnly) || !style.open(QIODevice::ReadOnly))
        qFatal("there is no editor to compare with");
    return "<!DOCTYPE html><meta charset=utf-8><style>" + style.readAll()
        + "html, body, .CodeMirror { height: 100%; margin: 0 }</style><body><script>" + editor.readAll()
        + "</script><script>const text = `" + text + "`;" + script + "</script>";
}
