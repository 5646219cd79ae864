#pragma once

#include <QMetaType>

#include <memory>
#include <string>
#include <vector>

// Live edits of an editor window, sent under the name of its cave.
class MoleAntMoveItem final
{
public:
    struct Body
    {
        quint64 uid; // who sent it
        std::string name;
        std::vector<std::string> datas;
    };

    explicit MoleAntMoveItem(Body body)
        : m_body(std::make_shared<Body>(std::move(body)))
    { }

    std::shared_ptr<Body> getBody() const { return m_body; }

private:
    const std::shared_ptr<Body> m_body;
};
