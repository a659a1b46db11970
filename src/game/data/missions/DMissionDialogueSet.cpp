#include "game/data/missions/DMissionDialogueSet.h"
#include "core/RandomNorv.h"
#include "game/data/sheets/ui/Character.h"

static int RandomSeed() { return RandomNorv::RangeWithNewSeed(-99, 99); }  // the limits are arbitrary

Row<DMissionDialogue> DMissionDialogueSet::GetRandomWinDialogue(eRelationship relationship) const {
  return GetRandomDialogue(winDialogue, RandomSeed(), relationship);
}
Row<DMissionDialogue> DMissionDialogueSet::GetRandomLoseDialogue(eRelationship relationship) const {
  return GetRandomDialogue(loseDialogue, RandomSeed(), relationship);
}

Row<DMissionDialogue> DMissionDialogueSet::GetRandomDialogue(
    const std::vector<Row<DMissionDialogue>>& dialogue, int seed, eRelationship relationship) {
  if (dialogue.empty()) return nullptr;
  RandomNorv::InitState(seed);  // seeds the random numbers of the whole game; code that needs a certain state seeds them again
  const int first = RandomNorv::Range(0, int(dialogue.size()));
  Row<DMissionDialogue> nearest;
  for (size_t i = 0; i < dialogue.size(); ++i) {
    const Row<DMissionDialogue> line = dialogue[(first + i) % dialogue.size()];
    if (line->relationship == relationship) return line;
    if (line->relationship < relationship && (!nearest || nearest->relationship < line->relationship)) nearest = line;
  }
  return nearest ? nearest : dialogue[0];
}

Row<DStoryCharacter> DMissionDialogueSet::GetCharacter() const {
  std::string name = storyCharacter;
  for (auto* lines : {&startDialogue, &winDialogue, &loseDialogue})
    if (name.empty() && !lines->empty()) name = lines->front()->storyCharacter;
  return Data_UI::Character().Item(name);
}
