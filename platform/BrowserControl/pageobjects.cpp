/*
 * Offers named QObjects to a page's scripts. script() tells the page which methods and signals
 * there are; answer() takes its requests, which name an object and a member, and runs a method or
 * connects to a signal. Connected signals go back through an ObjectSignals for each object name,
 * whose handler runs a script in the page. The marker is the name under which those scripts find
 * their counterpart in the page's window.
 */
#include "pageobjects.h"

#include "methodcall.h"

#include <QCoreApplication>
#include <QFile>
#include <QJsonDocument>
#include <QJsonObject>
#include <QScopedValueRollback>
#include <QSet>
#include <QUuid>

namespace {

// Shared by all instances and unguarded, so calls from pages must stay on one thread.
QUrl currentCaller;

QString toText(const QJsonArray &values)
{
    return QString::fromUtf8(QJsonDocument(values).toJson(QJsonDocument::Compact));
}

QByteArray toText(const QJsonObject &object)
{
    return QJsonDocument(object).toJson(QJsonDocument::Compact);
}

// A set has no fixed order; sorting gives the same script for the same objects.
QJsonArray toSortedArray(const QSet<QString> &names)
{
    QStringList sorted = names.values();
    sorted.sort();
    return QJsonArray::fromStringList(sorted);
}

QJsonObject membersOf(const QObject *object)
{
    // Overloads, and the copies that default arguments produce, share a name and are listed once.
    QSet<QString> methods;
    QSet<QString> signalNames;
    const QMetaObject *type = object->metaObject();
    for (int i = 0; i < type->methodCount(); ++i) {
        const QMetaMethod method = type->method(i);
        if (MethodCall::isForPages(method))
            (method.methodType() == QMetaMethod::Signal ? signalNames : methods)
                .insert(QString::fromUtf8(method.name()));
    }
    return {
        {QStringLiteral("methods"), toSortedArray(methods)},
        {QStringLiteral("signals"), toSortedArray(signalNames)},
    };
}

// Callers append an argument list right behind the text, so the script has to be an expression
// that can be called.
QString sourceOf(const char *script)
{
    QFile file(QStringLiteral(":/BrowserControl/") + QLatin1String(script));
    return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll().trimmed()) : QString();
}

} // namespace

// Hears the signals of one object that a page has connected to. Its slots have no names: each has the number
// of its signal.
class ObjectSignals final : public QObject
{
public:
    using Handler = std::function<void(const QString &signal, const QJsonArray &values)>;

    ObjectSignals(QObject *source, const Handler &handler)
        : m_source(source)
        , m_handler(handler)
    { }

    void listenTo(const QString &name);

    int qt_metacall(QMetaObject::Call call, int id, void **arguments) override;

private:
    const QPointer<QObject> m_source;
    const Handler m_handler;
    QSet<int> m_heard;
};

// The source must still exist; answer() checks that before it comes here. A name connected twice
// is heard once, thanks to m_heard.
void ObjectSignals::listenTo(const QString &name)
{
    const QMetaObject *type = m_source->metaObject();
    for (int i = 0; i < type->methodCount(); ++i) {
        const QMetaMethod method = type->method(i);
        const bool isSignal = method.methodType() == QMetaMethod::Signal && MethodCall::isForPages(method);
        const bool isWhole = !(method.attributes() & QMetaMethod::Cloned); // with all of its values
        if (isSignal && isWhole && method.name() == name.toUtf8() && !m_heard.contains(i)) {
            m_heard.insert(i);
            // The slot's number is the signal's index moved past QObject's own methods. If QObject
            // had 5 of them, signal 7 would be connected to slot 12.
            QMetaObject::connect(
                m_source, i, this, QObject::staticMetaObject.methodCount() + i, Qt::DirectConnection);
        }
    }
}

int ObjectSignals::qt_metacall(QMetaObject::Call call, int id, void **arguments)
{
    // QObject handles its own numbers and takes their count off the others, so slot 12 in the
    // example above comes back as signal 7. A negative number means that nothing is left to do.
    id = QObject::qt_metacall(call, id, arguments);
    if (id < 0 || call != QMetaObject::InvokeMetaMethod || !m_source)
        return id;

    const QMetaMethod signal = m_source->metaObject()->method(id);
    QJsonArray values;
    // The first entry of arguments is the place for a return value; the signal's values follow it.
    for (int i = 0; i < signal.parameterCount(); ++i)
        values.append(MethodCall::toJson(signal.parameterType(i), arguments[i + 1]));
    m_handler(QString::fromUtf8(signal.name()), values);
    // Says that the call has been handled.
    return -1;
}

PageObjects::PageObjects(const ScriptRunner &runner)
    : m_marker(QUuid::createUuid().toString(QUuid::Id128))
    , m_runScript(runner)
{ }

PageObjects::~PageObjects() = default;

void PageObjects::add(const QString &name, QObject *object, const QStringList &forAll)
{
    m_objects.insert(name, object);
    m_forAll.insert(name, forAll);
    // The listener still hears the object that was replaced. The page has to connect anew to hear
    // this one.
    m_signals.erase(name);
}

void PageObjects::setValue(const QString &name, const QString &value)
{
    m_values.insert(name, value);
}

void PageObjects::setSecret(const QString &name, const QString &origin, const QString &value)
{
    // There is room for one secret: a new one replaces the last, and an empty value just removes
    // it.
    m_secret = {};
    if (!value.isEmpty()) {
        m_secret = {{QStringLiteral("name"), name}, {QStringLiteral("origin"), origin},
            {QStringLiteral("value"), value}};
    }
}

QString PageObjects::script() const
{
    QJsonObject objects;
    for (auto it = m_objects.cbegin(); it != m_objects.cend(); ++it) {
        // Objects that have been deleted are left out.
        if (it.value())
            objects.insert(it.key(), membersOf(it.value()));
    }
    const QByteArray arguments = "('" + m_marker.toUtf8() + "', " + toText(objects) + ", " + toText(m_values)
        + ", " + toText(m_secret) + ");";
    return sourceOf("pageobjects") + QString::fromUtf8(arguments);
}

QString PageObjects::entriesScript() const
{
    // One arg() call fills both places, so a %1 within the entries stays as it is.
    return m_entries.isEmpty()
        ? QString()
        : sourceOf("pageentries") + QStringLiteral("('%1', '%2');").arg(m_marker, m_entries);
}

QString PageObjects::statusScript() const
{
    return QStringLiteral("window['%1'].reportStatus();").arg(m_marker);
}

void PageObjects::forgetPage()
{
    // The next page must connect for itself; until then no signals are sent to it.
    m_signals.clear();
}

QUrl PageObjects::caller()
{
    return currentCaller;
}

// Own pages reach all public members, others just those that add() listed for the object, signals
// included. An empty text stands for a refused call, a connection and a call without a result
// alike.
QString PageObjects::answer(const QString &call, const QUrl &origin, bool isOwn)
{
    constexpr int LongestOfOthers = 10'000; // to read more would hold the window
    if (!isOwn && call.size() > LongestOfOthers)
        return QString();

    // ["player", "seek", [5]] calls seek(5), while ["player", "moved"] connects to moved. Text
    // that can't be parsed gives an empty array and so empty names.
    const QJsonArray parts = QJsonDocument::fromJson(call.toUtf8()).array();
    const QString name = parts.at(0).toString();
    const QString member = parts.at(1).toString();
    const QPointer<QObject> object = m_objects.value(name);
    if (!object || !(isOwn || m_forAll.value(name).contains(member)))
        return QString();

    if (!parts.at(2).isArray()) { // the page connects to a signal
        signalsOf(name, object).listenTo(member);
        return QString();
    }
    MethodCall method = MethodCall::find(object, member, parts.at(2).toArray());
    if (!method.isValid())
        return QString();
    // The copy keeps the converted values until a queued call runs. The origin travels along,
    // since caller() is to name this page then, and the rollback restores the outer caller when
    // calls nest.
    auto run = [method, origin]() mutable {
        const QScopedValueRollback<QUrl> calling(currentCaller, origin);
        return method.run();
    };
    if (!method.hasResult()) {
        // It may open a box, and while the browser waits for an answer all pages of this process stand still.
        QMetaObject::invokeMethod(object, run, Qt::QueuedConnection);
        return QString();
    }
    // A page that calls a method without a result and then asks for a value sees the effect of the
    // first. Should one of those calls delete the object, run() notices and the answer is empty.
    QCoreApplication::sendPostedEvents(object, QEvent::MetaCall); // the calls before this one
    const QJsonValue result = run();
    // Wrapped in an array, because a JSON document holds no bare value: 5 becomes [5].
    return result.isUndefined() ? QString() : toText(QJsonArray{result});
}

ObjectSignals &PageObjects::signalsOf(const QString &name, QObject *object)
{
    std::unique_ptr<ObjectSignals> &heard = m_signals[name];
    // Made at the first connection and kept, as it remembers which signals are heard already.
    if (!heard) {
        const auto send = [this, name](const QString &signal, const QJsonArray &values) {
            const QString arguments = toText(QJsonArray{name, signal, values});
            // A document without the marker's object skips the call. Otherwise emit() gets one
            // array, such as ["player","moved",[5]].
            m_runScript(QStringLiteral("window['%1'] && window['%1'].emit(").arg(m_marker) + arguments
                + QLatin1Char(')'));
        };
        heard = std::make_unique<ObjectSignals>(object, send);
    }
    return *heard;
}
