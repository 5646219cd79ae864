/*
 * Turns a name and JSON values from a page into a call of a QObject's method. find() goes through
 * the meta object, converts the values to the parameter types of the candidates and keeps the
 * fitting overload with most parameters. run() invokes it with pointers into the converted values
 * and returns the result as JSON. A value that can't be converted gives an invalid QVariant, which
 * rules that overload out.
 */
#include "methodcall.h"

#include <QJsonObject>

#include <cmath>

namespace {

constexpr int MostArguments = 10; // what QMetaMethod takes

bool isWholeNumber(int type)
{
    switch (type) {
    case QMetaType::Short:
    case QMetaType::UShort:
    case QMetaType::Int:
    case QMetaType::UInt:
    case QMetaType::Long:
    case QMetaType::ULong:
    case QMetaType::LongLong:
    case QMetaType::ULongLong:
        return true;
    default:
        return false;
    }
}

bool isUnsigned(int type)
{
    return type == QMetaType::UShort || type == QMetaType::UInt || type == QMetaType::ULong
        || type == QMetaType::ULongLong;
}

// Cut like a number that a page's script turns into a whole one. Invalid when the type has no room for it.
QVariant wholeNumber(double number, int type)
{
    // The sign takes one bit: a 2-byte short has 15, so end is 32768. 32767.9 is cut to 32767 and
    // fits, 32768 doesn't, and -32768 is the lowest that does.
    const int bits = 8 * QMetaType::sizeOf(type) - (isUnsigned(type) ? 0 : 1);
    const double end = std::ldexp(1.0, bits); // the first that is too large
    const double whole = std::trunc(number);
    // Negated so that NaN, which compares false with everything, is refused too. The check must
    // precede the casts below, which are undefined for numbers out of range. For an unsigned type
    // -0.5 is cut to zero and passes, -1 doesn't.
    if (!(whole < end) || whole < (isUnsigned(type) ? 0 : -end))
        return QVariant();

    QVariant result = isUnsigned(type) ? QVariant(quint64(whole)) : QVariant(qint64(whole));
    result.convert(type);
    return result;
}

// Invalid when the value doesn't fit.
QVariant fromJson(const QJsonValue &value, int type)
{
    // Comes before the check for null, because such a parameter takes null as it is.
    if (type == QMetaType::QJsonValue)
        return QVariant::fromValue(value);
    // Null fits other types as their default value, such as 0 for an int.
    if (value.isNull() || value.isUndefined())
        return QVariant(type, nullptr);
    if (type == QMetaType::QJsonObject)
        return value.isObject() ? QVariant(value.toObject()) : QVariant();
    if (type == QMetaType::QJsonArray)
        return value.isArray() ? QVariant(value.toArray()) : QVariant();
    if (value.isDouble() && isWholeNumber(type))
        return wholeNumber(value.toDouble(), type);

    QVariant result = value.toVariant();
    const bool isText = type == QMetaType::QString || type == QMetaType::QByteArray;
    // Numbers and booleans may turn into text, objects and arrays may not.
    if (isText && (value.isObject() || value.isArray()))
        return QVariant();
    // Text is converted where it can be: "12" fits an int, "abc" doesn't.
    return result.userType() == type || result.convert(type) ? result : QVariant();
}

// The values as the method takes them; empty when one doesn't fit.
QVector<QVariant> argumentsFor(const QMetaMethod &method, const QJsonArray &values)
{
    QVector<QVariant> arguments;
    for (int i = 0; i < method.parameterCount(); ++i) {
        const int type = method.parameterType(i);
        const QVariant argument
            = type == QMetaType::QVariant ? values.at(i).toVariant() : fromJson(values.at(i), type);
        if (type != QMetaType::QVariant && !argument.isValid())
            return {};
        arguments.append(argument);
    }
    return arguments;
}

} // namespace

bool MethodCall::isForPages(const QMetaMethod &method)
{
    // The methods of QObject itself have the lowest indexes. Leaving them out keeps deleteLater()
    // from pages.
    return method.access() == QMetaMethod::Public && method.parameterCount() <= MostArguments
        && method.methodIndex() >= QObject::staticMetaObject.methodCount();
}

MethodCall MethodCall::find(QObject *object, const QString &name, const QJsonArray &values)
{
    const QByteArray wanted = name.toUtf8();
    const QMetaObject *type = object->metaObject();
    MethodCall found;
    // Backwards, so that a derived class comes before its base: among overloads with equally many
    // parameters the first one found stays. Given two values, f(int, int) wins over f(int) in
    // either order, and one with three parameters is passed over.
    for (int i = type->methodCount() - 1; i >= 0; --i) {
        const QMetaMethod method = type->method(i);
        if (method.name() != wanted || !isForPages(method) || method.methodType() == QMetaMethod::Signal)
            continue;
        const int count = method.parameterCount();
        if (count > values.size() || (found.isValid() && count <= found.m_method.parameterCount()))
            continue;
        const QVector<QVariant> arguments = argumentsFor(method, values);
        // An empty list means failure, except for a method without parameters; comparing the sizes
        // tells these apart.
        if (arguments.size() == count) {
            found.m_object = object;
            found.m_method = method;
            found.m_arguments = arguments;
        }
    }
    if (!found.isValid()) {
        qWarning("A page calls %s::%s with %d values that it doesn't take", type->className(),
            wanted.constData(), values.size());
    }
    return found;
}

QJsonValue MethodCall::run()
{
    if (!m_object)
        return QJsonValue::Undefined;

    // These hold bare pointers into m_arguments and types, so neither may change before invoke()
    // returns. Places left empty end the argument list.
    QGenericArgument passed[MostArguments];
    const QList<QByteArray> types = m_method.parameterTypes();
    for (int i = 0; i < m_arguments.size(); ++i) {
        QVariant &argument = m_arguments[i];
        // A QVariant parameter wants the variant itself, the others want what is in it.
        const bool any = m_method.parameterType(i) == QMetaType::QVariant;
        passed[i] = QGenericArgument(types.at(i).constData(), any ? &argument : argument.data());
    }

    const int type = m_method.returnType();
    QVariant result;
    QGenericReturnArgument returned;
    if (type == QMetaType::QVariant) {
        // The method writes its result through this pointer. When the return type is unknown to
        // the meta-type system there is no room to write to: the method still runs, and the result
        // is undefined.
        returned = QGenericReturnArgument("QVariant", &result);
    } else if (type != QMetaType::Void && type != QMetaType::UnknownType) {
        result = QVariant(type, nullptr);
        returned = QGenericReturnArgument(m_method.typeName(), result.data());
    }
    m_method.invoke(m_object, Qt::DirectConnection, returned, passed[0], passed[1], passed[2], passed[3],
        passed[4], passed[5], passed[6], passed[7], passed[8], passed[9]);
    return result.isValid() ? QJsonValue::fromVariant(result) : QJsonValue(QJsonValue::Undefined);
}

QJsonValue MethodCall::toJson(int type, const void *value)
{
    // value points to something of the given type, as in a signal's argument array; a QVariant is
    // read directly instead of being wrapped in another one.
    return QJsonValue::fromVariant(
        type == QMetaType::QVariant ? *static_cast<const QVariant *>(value) : QVariant(type, value));
}
