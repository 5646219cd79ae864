#pragma once

#include <cloud/cloudserver.h>
#include <hostresources.h>

#include <KvoWidgets/kvowebbridge.h>
#include <KvoWidgets/kvowebview.h>

#include <QApplication>
#include <QTest>

// A program that may open pages.
template <typename Tests>
int runBrowserTests(int argc, char *argv[])
{
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    QApplication application(argc, argv);
    installHostTexts();
    Tests tests;
    return QTest::qExec(&tests, argc, argv);
}

// Pages of a test, served from this computer.
class TestPages final
{
public:
    enum Owner { Service, Stranger };
    explicit TestPages(Owner owner = Service);

    void add(const QString &path, const QByteArray &html, int status = 200);
    QUrl url(const QString &path) const { return QUrl(m_server.address() + QLatin1Char('/') + path); }
    CloudServer *operator->() { return &m_server; }

private:
    CloudServer m_server;
};

// The value of a script in the page.
QVariant valueOf(QCefWebView &view, const QString &script);

// Loads the address and waits for the end of it. False when it failed.
bool show(QCefWebView &view, const QUrl &url);
