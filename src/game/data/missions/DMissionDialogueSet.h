#pragma once
#include "game/data/DData.h"
#include "game/data/missions/DMissionDialogue.h"

// The lines from which a mission picks. Repeats make one more likely.
class DMissionDialogueSet : public DData {
 public:
  std::string storyCharacter;  // id
  std::vector<Row<DMissionDialogue>> startDialogue, winDialogue, loseDialogue;

  // For how well the player knows the character, else the nearest line below that. The start is always the same for a seed,
  // the others vary. None: there are no lines.
  using eRelationship = DMissionDialogue::eRelationship;
  Row<DMissionDialogue> GetRandomStartDialogue(int seed, eRelationship relationship) const {
    return GetRandomDialogue(startDialogue, seed, relationship);
  }
  Row<DMissionDialogue> GetRandomWinDialogue(eRelationship relationship) const;
  Row<DMissionDialogue> GetRandomLoseDialogue(eRelationship relationship) const;
  static Row<DMissionDialogue> GetRandomDialogue(
      const std::vector<Row<DMissionDialogue>>& dialogue, int seed, eRelationship relationship);
  Row<DStoryCharacter> GetCharacter() const;  // its own, else that of the first line
};
