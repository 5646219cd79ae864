/*
 * Turns the mode of a tool into the hand that does its work, and answers for the hands how near an
 * item a place must be to count as on it, and whether the item is somebody else's.
 */
#include "boardhand.h"

#include "boardlayer.h"
#include "eraserhand.h"
#include "penhand.h"
#include "selectionhand.h"
#include "texthand.h"

#include <KvoWidgets/simplemessagepopup.h>
#include <LinkEngine/model.h>

BoardHand::BoardHand(const BoardToolBase &tool, BoardLayer &layer)
    : m_tool(tool)
    , m_layer(layer)
{ }

void BoardHand::tellThatMarksStay()
{
    SimpleMessagePopup::popupSimpleMessage(qtTrId("ID_Board_MarksStay"), nullptr);
}

double BoardHand::reach() const
{
    // The distance stays the same on the screen at any zoom: with m_pixel at 0.5, fingers reach 6
    // logical units, other input 2.5.
    return (m_coarse ? 12 : 5) * m_pixel;
}

bool BoardHand::isOthers(const BoardItem &item) const
{
    const QPointer<Model> model = Model::getInstance();
    // Without a model nothing counts as somebody else's.
    return model && !model->teaches() && m_layer.isShared() && !BoardLayer::isOwn(item.id);
}

std::unique_ptr<BoardHand> makeHand(const BoardToolBase &tool, BoardLayer &layer, QGraphicsScene &scene)
{
    switch (tool.mode) {
    case Board::Pen:
        return std::make_unique<PenHand>(tool, layer);
    case Board::Eraser:
        return std::make_unique<EraserHand>(tool, layer);
    case Board::Text:
        return std::make_unique<TextHand>(tool, layer, scene);
    case Board::FrameSelection:
    case Board::LassoSelection:
        return std::make_unique<SelectionHand>(tool, layer, scene);
    case Board::Neutral:
        break;
    }
    return nullptr;
}
