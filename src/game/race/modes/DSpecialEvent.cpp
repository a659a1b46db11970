/*
 * Runs a series on top of the ladder: it decides which rounds are open, supplies the lent car,
 * reports races and picks the dialogue. The player's state is fetched anew from the progress data
 * on each use and is null until the event is loaded, so the rounds and the car depend on it. A
 * finished race passes through the ladder's handling first, and then the server's reply updates
 * the event. Dialogues depend on where a race stands within its round.
 */
#include "game/race/modes/DSpecialEvent.h"
#include "core/RandomNorv.h"
#include "game/data/cars/CarUpgradeData.h"
#include "game/data/dialogue/DConvoData.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/ui/CarChallengeConvoPopup.h"
#include "game/data/sheets/ui/Character.h"
#include "game/meta/cases/RewardData.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/meta/missions/MissionProgressData.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/modes/DMission.h"

using engine::Shared, engine::Value, KovraEngine::CarUpgradeData, KovraEngine::Vehicles::VehicleDescriptor;

Row<DCar> DSpecialEvent::EventCar() const { return Data_Cars::car().Item(eventCar).Get(); }

Shared<SpecialEventInfo> DSpecialEvent::GetSpecialEventInfo() { return Progress().GetEventInfo<SpecialEventInfo>(this); }

// ---- rounds

Row<DLadderRound> DSpecialEvent::CurrentRound() {
  const auto state = GetSpecialEventInfo();
  if (state) return state->CurrentRound();
  // Before loading, the first round stands in; a ladder without rounds gives null.
  return rounds.empty() ? nullptr : rounds[0];
}

bool DSpecialEvent::IsRoundUnlocked(Row<DLadderRound> round) {
  const auto state = GetSpecialEventInfo();
  // Without the event's state, every round counts as locked.
  if (!state || !state->IsRoundAvailable(round) || !DLadder::IsRoundUnlocked(round)) return false;
  // If an earlier round has won a case, the player has to claim it first.
  const Row<DLadderRound> roundWithCase = state->ClaimableCase() ? state->ClaimableCaseRound() : nullptr;
  // The round with the unclaimed case and those before it stay open. If the case belongs to index
  // 1, rounds 0 and 1 can be driven, but round 2 has to wait.
  return !roundWithCase || GetRoundIndex(round) <= GetRoundIndex(roundWithCase);
}

// ---- the lent car

Shared<UserCarData> DSpecialEvent::GetPlayerCarData(Row<DRace>) {
  // The race is ignored, since the whole series uses one car. The other getters for the car build
  // on this method.
  const auto state = GetSpecialEventInfo();
  return state ? state->Car() : nullptr;
}

std::string DSpecialEvent::GetPlayerCarGUID(Row<DRace> race) { return GetPlayerCarData(race)->GUID(); }
VehicleDescriptor DSpecialEvent::GetPlayerCar(Row<DRace> race) { return GetPlayerCarData(race)->CarCustomiseData(); }
Row<DCar> DSpecialEvent::GetPlayerCarDCar(Row<DRace> race) { return GetPlayerCarData(race)->DCar(); }
Shared<CarUpgradeData> DSpecialEvent::GetPlayerCarUpgradeData(Row<DRace> race) {
  // Wraps the data in a new object on each call, so two calls never return the same pointer.
  return engine::MakeShared<CarUpgradeData>(GetPlayerCarData(race)->GetUpgradeDataForRaces());
}

int DSpecialEvent::GetPlayerCarPI(Row<DRace> race) {
  const auto car = GetPlayerCarData(race);  // null before the event is loaded; menus then show a PI of 0
  return car ? car->CurrentPerformanceIndex() : 0;
}

// ---- races

void DSpecialEvent::SkipRace(Row<DRace> race, int cost, delegateLoaded callback) {
  // Stored before the request goes out, so that the callback is in place when the answer arrives.
  SetCaller(std::move(callback));
  // The cost is negated because the items describe a change of the balance: a cost of 50 is sent
  // as -50 gold.
  const Value price = RewardData::CompileItemsForServer(Data_Common::CurrencyRewards().Gold(), -cost);
  Data_Common::ServerCalls().raceSkipSeries()->Call(
      Value::Map{{"raceType", race->id}, {"raceLevel", race->LevelName()}, {"items", price}},
      engine::To<&DSpecialEvent::OnRaceSkipReturned>(this));
}

void DSpecialEvent::OnRaceCompletedReturned(Row<DServerCall> call, int error) {
  DLadder::OnRaceCompletedReturned(call, error);
  Progress().ParseServerSpecialEventData(call, error);
}

void DSpecialEvent::UpdateMissionProgress(const MissionProgressData& progressData) {
  // Calls the version of DGameMode directly, so an override in DLadder would not run here.
  DGameMode::UpdateMissionProgress(progressData);
  const auto state = GetSpecialEventInfo();
  // Only a first win counts; driving a race again in a completed series doesn't advance the
  // mission a second time.
  const bool isFirstWin = progressData.DidWinRace && Progress().wasLastRaceFirstWin;
  if (isFirstWin && state && state->IsCompleted())
    Missions().IncrementMissionProgress(DMission::eGoalCondition::WinCarChallenge, progressData);
}

// ---- dialogues

Row<DStoryCharacter> DSpecialEvent::GetCharacter() const { return Data_UI::Character().Item(characterId); }
Row<DConvoData> DSpecialEvent::GetDialogue(const std::string& id) { return Data_UI::CarChallengeConvoPopup().Item(id); }

// Returns the round's entry in this list: the id of a dialogue, or "" if nobody speaks. Returns null if the list is too short.
const std::string* DSpecialEvent::DialogueOfRound(const std::vector<std::string>& dialogues, Row<DLadderRound> round) const {
  // A negative index would turn into a huge size_t, fail the comparison and also give null.
  const size_t index = GetRoundIndex(round);
  return index < dialogues.size() ? &dialogues[index] : nullptr;
}

Row<DConvoData> DSpecialEvent::GetRaceStartDialogue(Row<DRace> race) const {
  const Row<DLadderRound> round = FindRoundForRace(race);
  // In a round with a single race, that race is both first and last, so it uses the entries of
  // roundStart and roundEnd.
  const bool isFirstOfRound = round && round->races.front() == race;
  const std::string* dialogue = isFirstOfRound ? DialogueOfRound(roundStart, round) : nullptr;
  // Banter replaces a missing entry, not an empty one. With two entries in roundStart, the round
  // at index 2 gets banter, while an entry of "" keeps its round from falling back to it.
  return dialogue ? GetDialogue(*dialogue) : GetBanter(banterRaceStart);
}

Row<DConvoData> DSpecialEvent::GetRaceWinDialogue(Row<DRace> race) const {
  const Row<DLadderRound> round = FindRoundForRace(race);
  const bool isLastOfRound = round && round->races.back() == race;
  const std::string* dialogue = isLastOfRound ? DialogueOfRound(roundEnd, round) : nullptr;
  return dialogue ? GetDialogue(*dialogue) : GetBanter(banterRaceWin);
}

// Returns one of these lines at random. Returns null if the character stays silent, which banterChance decides.
Row<DConvoData> DSpecialEvent::GetBanter(const std::vector<std::string>& lines) const {
  // With a banterChance of 0.25, draws above 0.25 stay silent; with 1, no draw is above it and a
  // line is always chosen. The check for an empty list also protects the index below.
  if (lines.empty() || RandomNorv::RangeWithNewSeed(0.f, 1.f) > banterChance) return nullptr;
  // The upper bound has to be exclusive, since lines.size() is one past the last index.
  return GetDialogue(lines[RandomNorv::RangeWithNewSeed(0, int(lines.size()))]);
}
