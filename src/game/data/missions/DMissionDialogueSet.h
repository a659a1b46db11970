#pragma once
#include <string>
#include <vector>
#include "game/data/DData.h"
#include "game/data/missions/DMissionDialogue.h"

// The lines from which a mission chooses at random. A line that occurs twice is twice as likely.
class DMissionDialogueSet : public DData {
 public:
  using eRelationship = DMissionDialogue::eRelationship;

  std::string storyCharacter;  // id of the speaker; "": the speaker of the first line
  std::vector<Row<DMissionDialogue>> startDialogue;
  std::vector<Row<DMissionDialogue>> winDialogue;
  std::vector<Row<DMissionDialogue>> loseDialogue;

  Row<DStoryCharacter> GetCharacter() const;  // the speaker; null if unknown

  // ---- choice of a line: see GetRandomDialogue. The start line depends on the mission's seed, so that it stays the same for a
  // mission; the others vary.
  Row<DMissionDialogue> GetRandomStartDialogue(int seed, eRelationship relationship) const;
  Row<DMissionDialogue> GetRandomWinDialogue(eRelationship relationship) const;
  Row<DMissionDialogue> GetRandomLoseDialogue(eRelationship relationship) const;

  // Returns a line that fits the player's relationship with the character. If there is none, returns a line for the next lower
  // relationship, or else the first line of the list; null if the list is empty. The same seed gives the same line. Caution: seeds
  // the random generator of the whole game.
  static Row<DMissionDialogue> GetRandomDialogue(
      const std::vector<Row<DMissionDialogue>>& dialogue, int seed, eRelationship relationship);
};
