#include "game/data/dialogue/DConvoData.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/sheets/ui/ConvoPopup.h"
#include "game/data/sheets/ui/RaceConvoPopup.h"
#include "game/data/sheets/ui/TutorialPopup.h"

using Type = DConvoData::eConversationType;

DConvoData::DConvoData(const std::string& body)
    : conversationType(Type::TutorialTop),
      storyCharacter(Data_UI::Character().Char_Wrenna()),
      backgroundImage("GreenSmoke"),
      darkenBG(false),
      bodyOverride(body) {}

// ---- the popup

DConvoData::Layout DConvoData::LayoutOf(eConversationType type) {
  switch (type) {
    case Type::None: return Layout::None;
    case Type::Full: return Layout::Full;
    case Type::SmallTop:
    case Type::SmallMiddle:
    case Type::SmallBottom: return Layout::Small;
    case Type::DarkTop:
    case Type::DarkMiddle:
    case Type::DarkBottom: return Layout::Dark;
    case Type::TutorialTop:
    case Type::TutorialMiddle:
    case Type::TutorialBottom: return Layout::Tutorial;
    case Type::ArrowOnly: return Layout::ArrowOnly;
  }
  return Layout::None;
}

bool DConvoData::DoConvoTypesMatch(eConversationType other) const { return LayoutOf(conversationType) == LayoutOf(other); }

float DConvoData::PositionOffset() const {
  switch (conversationType) {  // values chosen by eye
    case Type::SmallTop: return .95f;
    case Type::SmallBottom: return -.95f;
    case Type::DarkTop: return .5f;
    case Type::DarkBottom: return -.95f;
    case Type::TutorialTop: return .8f;
    case Type::TutorialBottom: return -.88f;
    default: return 0;
  }
}

// ---- search

Row<DConvoData> DConvoData::FindConversation(const std::string& id) {
  if (Row<DConvoData> row = Data_UI::ConvoPopup().Item(id)) return row;
  if (Row<DConvoData> row = Data_UI::RaceConvoPopup().Item(id)) return row;
  return Data_UI::TutorialPopup().Item(id);
}
