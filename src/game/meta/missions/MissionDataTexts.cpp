// Texts about a mission, and what its character says.
#include <set>
#include "core/DzMath.h"
#include "core/ScopedRandomSeed.h"
#include "core/extensions/TextExtensions.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserSettingsData.h"
#include "toolkit/widgets/StringHelpers.h"

// ---- the requirement

float MissionData::GetDistanceRoundedAmount(float meters) {
  const float step = UserSettingsData::MetricUnits() ? .1f : .25f;
  constexpr float tolerance = .0001f;  // otherwise, rounding errors could turn 2.4 into 2.5
  // In metric units, 2.31 becomes 2.4 (23.1 steps, rounded up to 24); in the other units, 2.3
  // becomes 2.5.
  return std::ceil(DzMath::MetersToDistance(meters) / step - tolerance) * step;
}
float MissionData::DistanceProgressAmount() const {
  // A completed mission returns the rounded goal, so that progress and goal match: a goal of 2.31
  // is displayed as 2.4, and the exact distance would seem to fall short.
  return progress < required ? DzMath::MetersToDistance(float(progress)) : GetDistanceRequiredRoundedAmount();
}

std::string MissionData::GetRequiredAmountText() {
  using StringHelpers::MakeBold;
  if (mission->condition == DMission::eGoalCondition::DistanceDriven) {
    const std::string unit = engine::ToUpper(UserSettingsData::DistanceUnitName());
    const std::string distance = StringHelpers::FormatShort(GetDistanceRequiredRoundedAmount()) + unit;
    return MakeBold(Norv::Extensions::Trim(distance));  // Russian units end in blanks, and more text follows
  }
  // A requirement of 1 may just mean that the mission has no amount. If it has a race, the race's
  // own requirement is displayed instead.
  if (required > 1 || !mission->race) return MakeBold(std::to_string(required));

  // The race's requirement follows from the mission's parameters and its seed, as when the race starts.
  const ScopedRandomSeed scopedSeed(seed);
  // Sets the parameters on the race itself, so it has to precede the query below, while the seed
  // is in force. The mission must be owned by a shared pointer, or shared_from_this throws.
  mission->SetMissionParameters(shared_from_this());
  return MakeBold(std::to_string(mission->race->GetRaceRequiredAmount()));
}

// ---- dialogues

DMissionDialogueSet::eRelationship MissionData::Relationship() const {
  // Callers check first that the mission has a dialogue.
  const Row<DStoryCharacter> character = mission->dialogue->GetCharacter();
  return Storage::User().MissionsData().GetCharacterProgress(character ? character->id : "");
}
// Only the start line is chosen with the mission's seed; the win and lose lines depend on the
// relationship alone.
Row<DMissionDialogue> MissionData::GetMissionStartDialogue() const {
  return mission->dialogue ? mission->dialogue->GetRandomStartDialogue(seed, Relationship()) : nullptr;
}
Row<DMissionDialogue> MissionData::GetMissionWinDialogue() const {
  return mission->dialogue ? mission->dialogue->GetRandomWinDialogue(Relationship()) : nullptr;
}
Row<DMissionDialogue> MissionData::GetMissionLoseDialogue() const {
  return mission->dialogue ? mission->dialogue->GetRandomLoseDialogue(Relationship()) : nullptr;
}

// ---- not called by the game yet

std::vector<std::string> MissionData::GetMissionCharacters() const {
  std::vector<std::string> characters;
  std::set<const DDialogue*> visited;  // conversations may contain loops
  Row<DDialogue> line = GetMissionStartDialogue();
  while (line && !visited.contains(line)) {
    visited.insert(line);
    // Keeps the order in which the characters first speak, each once.
    if (std::ranges::find(characters, line->storyCharacter) == characters.end()) characters.push_back(line->storyCharacter);
    line = line->FindDialogue(line->nextConvo);
  }
  return characters;
}
