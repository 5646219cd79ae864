#pragma once

#include <QString>

#include <functional>
#include <memory>

class UnsentText;

// What a member writes in somebody else's text while nobody is there who could save it. In the end he gets
// that as a file of his own. If his program doesn't live until then, the next class brings it.
class LeftText final
{
public:
    LeftText();
    ~LeftText();

    void keep(const QString &fileName, const QString &text);
    void drop();

    static void send(const std::function<void(const QString &fileName)> &onSent); // of earlier programs

private:
    std::unique_ptr<UnsentText> m_copy;
};
