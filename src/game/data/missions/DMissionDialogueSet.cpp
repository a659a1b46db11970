/*
 * Finds the speaker of a set and picks the line to be said. The choices for start, win and lose
 * differ only in their list and in the seed: the start line takes the caller's, the others draw a
 * new one. All end in GetRandomDialogue, which seeds the shared generator before it searches the
 * list.
 */
#include "game/data/missions/DMissionDialogueSet.h"
#include "core/RandomNorv.h"
#include "game/data/sheets/ui/Character.h"

static std::string FirstSpeaker(const std::vector<Row<DMissionDialogue>>& lines) {
  return lines.empty() ? "" : lines.front()->storyCharacter;
}

Row<DStoryCharacter> DMissionDialogueSet::GetCharacter() const {
  // The first id that isn't empty decides. If the sheet has no row for it, the later ones aren't
  // tried.
  for (const std::string& id : {storyCharacter, FirstSpeaker(startDialogue), FirstSpeaker(winDialogue), FirstSpeaker(loseDialogue)})
    if (!id.empty()) return Data_UI::Character().Item(id);
  return nullptr;
}

// ---- choice of a line

static int DrawSeed() { return RandomNorv::RangeWithNewSeed(-99, 99); }  // the range is arbitrary

Row<DMissionDialogue> DMissionDialogueSet::GetRandomStartDialogue(int seed, eRelationship relationship) const {
  return GetRandomDialogue(startDialogue, seed, relationship);
}

Row<DMissionDialogue> DMissionDialogueSet::GetRandomWinDialogue(eRelationship relationship) const {
  return GetRandomDialogue(winDialogue, DrawSeed(), relationship);
}

Row<DMissionDialogue> DMissionDialogueSet::GetRandomLoseDialogue(eRelationship relationship) const {
  return GetRandomDialogue(loseDialogue, DrawSeed(), relationship);
}

Row<DMissionDialogue> DMissionDialogueSet::GetRandomDialogue(
    const std::vector<Row<DMissionDialogue>>& dialogue, int seed, eRelationship relationship) {
  if (dialogue.empty()) return nullptr;
  RandomNorv::InitState(seed);
  const size_t first = size_t(RandomNorv::Range(0, int(dialogue.size())));

  Row<DMissionDialogue> nextLower;  // a line for the highest relationship below the player's
  // Goes through the list once from a random line and wraps at its end: with 4 lines and first =
  // 3, the order is 3, 0, 1, 2.
  for (size_t i = 0; i < dialogue.size(); ++i) {
    const Row<DMissionDialogue> line = dialogue[(first + i) % dialogue.size()];
    if (line->relationship == relationship) return line;
    const bool isLower = line->relationship < relationship;
    // Among lines of the same lower relationship, the one met first stays, so this choice depends
    // on the random start too.
    if (isLower && (!nextLower || line->relationship > nextLower->relationship)) nextLower = line;
  }
  return nextLower ? nextLower : dialogue.front();
}
