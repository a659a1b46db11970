#pragma once
#include "data/dialogue/DPopupData.h"
#include "data/dialogue/DStoryCharacter.h"
#include "engine/core/EnumNames.h"

// One step of a conversation with a character.
class DConvoData : public DPopupData {
 public:
  ENUM_IN_CLASS(eConversationType, None = -1, Full, SmallTop, SmallMiddle, SmallBottom, DarkTop, DarkMiddle, DarkBottom, TutorialTop,
                TutorialMiddle, TutorialBottom, ArrowOnly)

  eConversationType conversationType = eConversationType::Full;
  Row<DStoryCharacter> storyCharacter;
  std::string nextConvo;                               // id of the step that follows
  std::string backgroundImage, trackShowcaseOverride;
  bool darkenBG = true;
};
