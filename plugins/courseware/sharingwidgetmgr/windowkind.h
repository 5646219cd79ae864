#pragma once

#include <QFlags>
#include <QString>

// A word for all windows of a kind, or by a window's file name and id.
class KindWord final
{
public:
    using Choice = const char *(*)(const QString &fileName, const QString &fileId);

    KindWord(const char *word = "")
        : m_word(word)
    { }
    KindWord(Choice choice)
        : m_choice(choice)
    { }

    QString operator()(const QString &fileName, const QString &fileId) const
    {
        return QLatin1String(m_choice ? m_choice(fileName, fileId) : m_word);
    }

private:
    const char *m_word = "";
    Choice m_choice = nullptr;
};

// What code for all windows asks about one kind of them:
//
//     {"execl", WindowKind::Document, "excel"}
struct WindowKind
{
    enum Trait {
        Plain = 0,
        Document = 0x1, // as spoken commands mean it
        Media = 0x2, // sound and video
        ShowsItsName = 0x4, // in its content, so that no title has to lie over it
        Paged = 0x8, // pen and assistant turn its pages
        SwitchesClass = 0x10, // to full screen and back, even when the class doesn't see the window
        PressedOn = 0x20, // a page to press on, without a drawing tool at first
    };
    Q_DECLARE_FLAGS(Traits, Trait)

    KindWord icon = "unknow"; // a picture in the list of open courseware, on tabs and on the restore button
    Traits traits = Plain;
    KindWord boardScene = ""; // what the board over it is told to lie on; empty: nothing special
    int titleBarHeight = 24; // pixels
};

Q_DECLARE_OPERATORS_FOR_FLAGS(WindowKind::Traits)
