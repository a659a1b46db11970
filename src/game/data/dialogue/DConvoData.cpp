#include "game/data/dialogue/DConvoData.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/sheets/ui/ConvoPopup.h"
#include "game/data/sheets/ui/RaceConvoPopup.h"
#include "game/data/sheets/ui/TutorialPopup.h"

// Creates a hint of the tutorial: see the header.
DConvoData::DConvoData(const std::string& body)
    : conversationType(Type::TutorialTop),
      storyCharacter(Data_UI::Character().Char_Wrenna()),
      backgroundImage("GreenSmoke"),
      darkenBG(false),
      bodyOverride(body) {}

bool DConvoData::DoConvoTypesMatch(eConversationType other) const {
  return conversationType == other || (IsSmallPopup() && IsSmall(other)) || (IsDarkPopup() && IsDark(other)) ||
      (IsTutorialPopup() && IsTutorial(other));
}

// Returns the vertical position of the popup, from -1 (bottom) to 1 (top). The values were chosen by eye.
float DConvoData::PositionOffset() const {
  switch (conversationType) {
    case Type::SmallTop: return .95f;
    case Type::SmallBottom: return -.95f;
    case Type::DarkTop: return .5f;
    case Type::DarkBottom: return -.95f;
    case Type::TutorialTop: return .8f;
    case Type::TutorialBottom: return -.88f;
    default: return 0;
  }
}

Row<DConvoData> DConvoData::FindConversation(const std::string& id) {
  if (id.empty()) return nullptr;
  if (Row<DConvoData> row = Data_UI::ConvoPopup().Item(id)) return row;
  if (Row<DConvoData> row = Data_UI::RaceConvoPopup().Item(id)) return row;
  return Data_UI::TutorialPopup().Item(id);
}
