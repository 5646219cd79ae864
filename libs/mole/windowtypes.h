#pragma once

#include <QFlags>

namespace MOLE {

// The kinds of windows. A new one gets its number here, and in WindowRules::of() what holds for it: else the
// build stops. The numbers travel, and lie in lesson packages: they never change.
struct WindowTypes
{
    enum WidgetType : int {
        H5Ppt = 1,
        Video = 2,
        Audio = 3,
        Pdf = 4,
        CodeEditor = 5,
        Eda = 6,
        PptV10 = 7,
        Edurl = 8,
        WebShare = 10,
        Vnc = 11,
        StudyActivityHomework = 12,
        HomeworkImageEditor = 14,
        Mirror = 15,
        ImageShare = 16,
        Excel = 17,
        KvoMirror = 18,
        ExamShare = 19,
        ExamResource = 20,
        TestPaperResource = 22,
        DocumentEditor = 23,
        Ippt = 24,
        ExamImageEditor = 25,
        Eppt = 26,
        StudyActivity = 27,
        MultWebShare = 28,
        SubStudyActivity = 29,
        StudyRoom = 30,
    };
};

// All that the relay knows of a kind of windows.
struct WindowRules
{
    enum Rule : quint8 {
        // Its status names a few files. Who may operate windows changes and closes it; a page that somebody
        // turns before hearing that another one has turned it doesn't count.
        Plain = 0,
        // Its status holds what members write: it may be long, and of two who write at once nothing is lost.
        HoldsWriting = 0x1,
        // Its status never lies on the disk.
        HoldsPassword = 0x2,
        // Only who has opened it closes it, or who teaches: see SharingWidget::mayPutAway().
        ClosesWithLeader = 0x4,
        // Nor do others change what it shows.
        IsLed = 0x8 | ClosesWithLeader,
        // In place of its opener the status names the member who explains …
        NamesAnother = 0x10 | IsLed,
        // … and the address that this member loads.
        BringsAddress = 0x20 | NamesAnother,
    };
    Q_DECLARE_FLAGS(Rules, Rule)

    static Rules of(int type);
};

Q_DECLARE_OPERATORS_FOR_FLAGS(WindowRules::Rules)

inline WindowRules::Rules WindowRules::of(int type)
{
    using Type = WindowTypes;
    switch (Type::WidgetType(type)) { // without a default: the compiler finds what is missing
    case Type::H5Ppt:
    case Type::PptV10:
    case Type::Ippt:
    case Type::Eppt:
    case Type::Pdf:
    case Type::Video:
    case Type::Audio:
    case Type::Mirror:
    case Type::KvoMirror:
    case Type::WebShare:
    case Type::StudyRoom:
    case Type::Edurl: // where each has the page for himself, students' own windows refuse to close
        return Plain;
    case Type::Excel:
    case Type::Eda:
    case Type::ImageShare: // a list of pictures, with small ones
    case Type::HomeworkImageEditor:
    case Type::ExamImageEditor:
        return HoldsWriting;
    case Type::CodeEditor:
        return HoldsWriting | ClosesWithLeader;
    case Type::DocumentEditor: // its text is in the cloud
    case Type::ExamResource:
    case Type::TestPaperResource:
        return ClosesWithLeader;
    case Type::Vnc:
        return IsLed | HoldsPassword;
    case Type::MultWebShare:
        return IsLed;
    case Type::StudyActivity:
    case Type::ExamShare:
        return NamesAnother;
    case Type::StudyActivityHomework:
    case Type::SubStudyActivity:
        return BringsAddress;
    }
    return Plain;
}

} // namespace MOLE
