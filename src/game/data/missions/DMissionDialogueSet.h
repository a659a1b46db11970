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

  // These functions return a line that fits the player's relationship with the character. If there is none, they take the next
  // lower relationship, and at last the first line of the list. Null if the list is empty. The start line depends on the seed, so
  // that it stays the same for a mission; the others vary.
  using eRelationship = DMissionDialogue::eRelationship;
  Row<DMissionDialogue> GetRandomStartDialogue(int seed, eRelationship relationship) const {
    return GetRandomDialogue(startDialogue, seed, relationship);
  }
  Row<DMissionDialogue> GetRandomWinDialogue(eRelationship relationship) const;
  Row<DMissionDialogue> GetRandomLoseDialogue(eRelationship relationship) const;
  // Caution: seeds the game's random generator, and so do the functions above.
  static Row<DMissionDialogue> GetRandomDialogue(
      const std::vector<Row<DMissionDialogue>>& dialogue, int seed, eRelationship relationship);
  Row<DStoryCharacter> GetCharacter() const;  // the set's own, or the character of the first line
};
