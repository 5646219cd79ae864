#pragma once

#include <QJsonArray>
#include <QJsonValue>
#include <QMetaMethod>

class QObject;

// Calls of a QObject's methods with values from a page.
namespace MethodCall {

bool isForPages(const QMetaMethod &method); // a public slot, signal or invokable method of the object's own

// Calls the method of that name that takes most of the values; what is left over is ignored, as pages expect.
// Without one that takes them nothing is called: the log says so, and the answer is undefined.
QJsonValue invoke(QObject *object, const QString &name, const QJsonArray &values);

QJsonValue toJson(int type, const void *value);

} // namespace MethodCall
