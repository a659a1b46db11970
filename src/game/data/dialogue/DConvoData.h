#pragma once
#include <string>
#include "engine/core/EnumNames.h"
#include "game/data/dialogue/DPopupData.h"
#include "game/data/dialogue/DStoryCharacter.h"

// One step of a conversation with a character.
class DConvoData : public DPopupData {
 public:
  // The layout of the popup, and its position on the screen. Full covers the whole screen. ArrowOnly shows no popup, only an arrow
  // that points at a button.
  ENUM_IN_CLASS(eConversationType, None = -1, Full, SmallTop, SmallMiddle, SmallBottom, DarkTop, DarkMiddle, DarkBottom,
      TutorialTop, TutorialMiddle, TutorialBottom, ArrowOnly)

  eConversationType conversationType = eConversationType::Full;
  Row<DStoryCharacter> storyCharacter;
  std::string nextConvo;  // id of the next step
  std::string backgroundImage;
  std::string trackShowcaseOverride;  // id of the camera shots that show the track before the start; "": those of the race
  bool darkenBG = true;
  std::string bodyOverride;  // replaces the row's own text

  DConvoData() = default;
  explicit DConvoData(const std::string& body);  // a hint of the tutorial, in a small popup with the character Wrenna
  std::string Title() const { return NameSplit(); }
  std::string Body() const { return bodyOverride.empty() ? DescriptionSplit() : bodyOverride; }

  bool IsSmallPopup() const { return IsSmall(conversationType); }
  bool IsDarkPopup() const { return IsDark(conversationType); }
  bool IsTutorialPopup() const { return IsTutorial(conversationType); }
  float PositionOffset() const;  // vertical position on the screen, from -1 at the bottom to 1 at the top

  // Searches all sheets of conversations except CarChallengeConvoPopup.
  static Row<DConvoData> FindConversation(const std::string& conversationID);

  // ---- not called by the game yet
  bool DoConvoTypesMatch(eConversationType otherType) const;  // true if the same popup can show both

 private:
  using Type = eConversationType;
  // These functions depend on the order of the enumerators.
  static bool IsSmall(Type type) { return type >= Type::SmallTop && type <= Type::SmallBottom; }
  static bool IsDark(Type type) { return type >= Type::DarkTop && type <= Type::DarkBottom; }
  static bool IsTutorial(Type type) { return type >= Type::TutorialTop && type <= Type::TutorialBottom; }
};
