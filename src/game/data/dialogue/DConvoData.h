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
  std::string nextConvo;              // id of the next step
  std::string backgroundImage;        // behind the character
  std::string trackShowcaseOverride;  // id of the camera shots that show the track before the start; "": those of the race
  bool darkenBG = true;               // darkens the screen behind the popup
  std::string bodyOverride;           // replaces the row's own text

  DConvoData() = default;
  explicit DConvoData(const std::string& body);  // a hint by the character Wrenna, at the top of the screen

  std::string Title() const { return NameSplit(); }
  std::string Body() const { return bodyOverride.empty() ? DescriptionSplit() : bodyOverride; }

  bool IsSmallPopup() const { return LayoutOf(conversationType) == Layout::Small; }
  bool IsDarkPopup() const { return LayoutOf(conversationType) == Layout::Dark; }
  bool IsTutorialPopup() const { return LayoutOf(conversationType) == Layout::Tutorial; }
  float PositionOffset() const;  // vertical position of the popup: 0 is the middle of the screen, 1 the highest position

  // Null if there is no such step. Doesn't find those of series, which DSpecialEvent looks up itself.
  static Row<DConvoData> FindConversation(const std::string& conversationID);

  // ---- not called by the game yet
  bool DoConvoTypesMatch(eConversationType otherType) const;  // true if the same popup can show both

 private:
  enum class Layout { None, Full, Small, Dark, Tutorial, ArrowOnly };
  static Layout LayoutOf(eConversationType type);
};
