#pragma once

#include <QJsonArray>
#include <QJsonValue>
#include <QMetaMethod>
#include <QPointer>
#include <QVariant>
#include <QVector>

// A call of a QObject's method with values from a page.
class MethodCall final
{
public:
    // The method of that name that takes most of the values; what is left over is ignored, as pages expect.
    // When none takes them, the log says so.
    static MethodCall find(QObject *object, const QString &name, const QJsonArray &values);

    static bool isForPages(const QMetaMethod &method); // public, and the object's own
    static QJsonValue toJson(int type, const void *value);

    bool isValid() const { return m_method.isValid(); }
    bool hasResult() const { return m_method.returnType() != QMetaType::Void; }
    QJsonValue run(); // undefined without a result, or when the object has gone

private:
    QPointer<QObject> m_object;
    QMetaMethod m_method;
    QVector<QVariant> m_arguments;
};
