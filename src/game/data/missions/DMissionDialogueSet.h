#pragma once
#include <string>
#include <vector>
#include "game/data/DData.h"
#include "game/data/missions/DMissionDialogue.h"

// The lines from which a mission chooses at random. Repeated lines are more likely.
class DMissionDialogueSet : public DData {
 public:
  std::string storyCharacter;  // id
  std::vector<Row<DMissionDialogue>> startDialogue;
  std::vector<Row<DMissionDialogue>> winDialogue;
  std::vector<Row<DMissionDialogue>> loseDialogue;

  // Return a line for the player's relationship with the character, or for the closest lower one; if there is none either, the
  // first line. Null if there are no lines. The start line depends on the seed, so that it stays the same for a mission; the others
  // vary. All of them seed the game's random generator.
  using eRelationship = DMissionDialogue::eRelationship;
  Row<DMissionDialogue> GetRandomStartDialogue(int seed, eRelationship relationship) const {
    return GetRandomDialogue(startDialogue, seed, relationship);
  }
  Row<DMissionDialogue> GetRandomWinDialogue(eRelationship relationship) const;
  Row<DMissionDialogue> GetRandomLoseDialogue(eRelationship relationship) const;
  static Row<DMissionDialogue> GetRandomDialogue(
      const std::vector<Row<DMissionDialogue>>& dialogue, int seed, eRelationship relationship);
  Row<DStoryCharacter> GetCharacter() const;  // the set's own, or the character of the first line
};
