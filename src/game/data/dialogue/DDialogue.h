#pragma once
#include <string>
#include "engine/core/EnumNames.h"
#include "game/data/dialogue/DStoryCharacter.h"

// A line that a character says before or after a race.
class DDialogue : public DCopy {
 public:
  ENUM_IN_CLASS(eState, Start, Win, Lose)

  eState state = eState::Start;       // when the line is said: before the race, after winning or after losing it
  std::string nextConvo;              // id of the next line
  std::string storyCharacter;         // id of the speaker
  std::string trackShowcaseOverride;  // id of the camera shots of the track that accompany the line; "": those of the race

  Row<DStoryCharacter> Character() const;  // the speaker; null if unknown
  // Finds another line of the same data sheet, such as nextConvo. Null if there is none.
  virtual Row<DDialogue> FindDialogue(const std::string& id) const = 0;
};
