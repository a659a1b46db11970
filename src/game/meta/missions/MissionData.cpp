#include "game/meta/missions/MissionData.h"
#include <set>
#include "core/DzMath.h"
#include "core/ScopedRandomSeed.h"
#include "core/extensions/EnumHelpers.h"
#include "core/extensions/TextExtensions.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/missions/DAdaptiveMissionReward.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/EndlessTakedown.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/missions/AdaptiveMissionRewards.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/server/Server.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"
#include "toolkit/widgets/StringHelpers.h"

using engine::Shared, engine::Value;
using Goal = DMission::eGoalCondition;

MissionData::MissionData(int slot, Row<DMission> mission, int seed, float difficulty)
    : slot(slot), mission(mission), seed(seed), difficulty(difficulty) {
  CalculateCoreMissionData();
}

// ---- server responses

void MissionData::SetDataFromServer(const Value& data, int newSlot, const DServerCall& call) {
  const Row<DMission> newMission = DMission::GetMission(data["missionID"].AsText());
  if (!newMission) throw std::invalid_argument("unknown mission: " + data["missionID"].AsText());
  slot = newSlot;

  // Another mission, or another run of the same one, starts without progress.
  const Row<DMission> previousMission = std::exchange(mission, newMission);
  const int previousSeed = std::exchange(seed, data["seed"].AsInt());
  if (mission != previousMission || seed != previousSeed) {
    progress = serverProgress = attempts = serverAttempts = lastSeenProgress = 0;
    changeNumber = 0;
  }

  difficulty = float(data["difficulty"].AsLong()) / difficultyScale;
  restrictedCarID = data["carName"].AsText();
  restrictedCarType = EnumHelpers::ToEnum(data["carType"].AsText(), eCarType::None);
  restrictedCarTier = EnumHelpers::ToEnum(data["carTier"].AsText(), eCarTier::None);
  SetUpdateDataFromServer(data, call);
  CalculateCoreMissionData();
}

// Returns true if this call has sent all progress made on this device. Otherwise, the progress is kept for the next call.
bool MissionData::ServerKnowsAllProgress(const DServerCall& call) const {
  const engine::Value& sentProgress = call.PassedData()["missionsPoints"];  // by slot; the server counts slots from 1
  const bool wasSent = !HasProgressChanged() || sentProgress.Has(std::to_string(slot + 1));
  const bool hasChangedSinceCall = call.GetServer().IsOlderThan(changeNumber);
  return wasSent && !hasChangedSinceCall;
}

void MissionData::SetUpdateDataFromServer(const Value& data, const DServerCall& call) {
  const bool takesServerProgress = ServerKnowsAllProgress(call);
  serverProgress = data["points"].AsInt();
  serverAttempts = data["attempts"].AsInt();
  if (takesServerProgress) {
    progress = serverProgress;
    attempts = serverAttempts;
  }
  const std::string& status = data["status"].AsText();
  isClaimed = status == "claimed" || status == "skipped";
  if (data["lastCar"].IsMap()) lastCarUsedGuid = data["lastCar"]["carID"].ToText();  // on a new device, the cars are loaded later
  SetMissionProgressCache();
}

// ---- difficulty

// Calculates the values that follow from the mission's row, its difficulty and the permitted cars.
void MissionData::CalculateCoreMissionData() {
  cardReward = nullptr;
  required = CalculateRequiredAmount();
  restrictedGameMode = nullptr;
  if (mission->MissionType == DMission::eMissionType::GameModeMission) {
    restrictedGameMode = Data_Gameplay::Challenges().Item(mission->gameMode);
    if (!restrictedGameMode) restrictedGameMode = Data_Gameplay::Versus().Item(mission->gameMode);
  }
  const auto [minPI, maxPI] = DUpgradeData::GetPILimits(PermittedCars());
  difficultyPI = int(std::floor(minPI + (maxPI - minPI) * difficulty));
}

// Returns the cars that can be used in the mission. Takedown races are for muscle cars, other races for all other types.
CarGroup MissionData::PermittedCars() const {
  using KovraEngine::Vehicles::VehicleDescriptor;
  const Row<DMissionRace> race = mission->race;
  if (!restrictedCarID.empty()) return {.car = Data_Cars::car().Item(restrictedCarID)};
  if (restrictedCarTier != eCarTier::None) return {.tier = restrictedCarTier};
  if (restrictedCarType != eCarType::None) return {.type = restrictedCarType};
  if (LoansCar()) return {.car = VehicleDescriptor(race->carOverride).CarData()};
  if (!race) return {};
  const bool isTakedownRace = race->IsModeTakedown() || race->IsModeEndlessTakedown() || race->IsModeDestruction();
  return isTakedownRace ? CarGroup{.type = eCarType::Muscle} : CarGroup{.ignoredType = eCarType::Muscle};
}

// Returns the points for a win in the player's league, or else in the first league.
static int FirstPlacePoints() {
  const auto versus = Storage::User().ProgressData().GetLeagueStanding();
  Row<DVersusLeague> league = versus ? versus->CurrentLeague() : nullptr;
  static const std::string raceOfFirstLeague = "Versus_1v1_League01_Race01";
  if (!league || league->pointsPerPosition.empty()) league = DVersusLeague::GetLeagueByTrackID(raceOfFirstLeague);
  return league && !league->pointsPerPosition.empty() ? league->pointsPerPosition[0] : 0;
}

// Returns the lowest amount of cash that any endless takedown race asks for. In these races, the points are the earned cash.
static int MinTakedownCash() {
  int minimum = std::numeric_limits<int>::max();
  for (Row<DEndlessTakedown> run : Data_Gameplay::EndlessTakedown())
    minimum = std::min(minimum, run->cashStandardTarget.empty() ? 1 : run->cashStandardTarget[0]);
  return minimum;
}

// These functions return the step to which a requirement is rounded.
static float TakedownScoreStep(float score) {
  if (score < 100) return 5;
  return score < 1000 ? 10 : 100;
}
static float DistanceStep(float distance) {
  if (distance < 10) return 1;
  if (distance < 100) return 5;
  return distance < 1000 ? 10 : 100;
}

int MissionData::RoundTakedownScoreRequirement(float score) {
  const float step = TakedownScoreStep(score);
  return int(std::nearbyint(score / step) * step);
}
int MissionData::RoundDistanceRequirement(float distance) {
  const float step = DistanceStep(distance);
  return int(std::ceil(distance / step) * step);
}

int MissionData::CalculateRequiredAmount() const {
  const int min = mission->goalRequirementMin;
  const int max = mission->goalRequirementMax;
  if (min <= 0 || max <= 0) return 1;  // the mission has no amount: doing it once is enough
  const float amount = difficulty * float(max - min) + float(min);
  if (mission->condition == Goal::VersusPoints) {  // rounds to a multiple of the points for a first place
    const int points = FirstPlacePoints();
    return points ? int(std::nearbyint(amount / float(points))) * points : 0;
  }
  if (mission->condition == Goal::TakedownPoints) {
    const int minimum = MinTakedownCash();
    return amount < float(minimum) ? minimum : RoundTakedownScoreRequirement(amount);
  }
  return int(std::floor(amount));
}

// ---- cars

bool MissionData::HasCarRestriction() const {
  return DCar::HasCarRestriction({.type = restrictedCarType, .tier = restrictedCarTier, .cars = {restrictedCarID}});
}
bool MissionData::ValidateCarRestriction(Row<DCar> car) const {
  return DCar::ValidateCarRestriction(car, {.type = restrictedCarType, .tier = restrictedCarTier, .cars = {restrictedCarID}});
}
void MissionData::SetCarRestriction(const std::string& carID) {
  restrictedCarID = carID;
  restrictedCarType = eCarType::None;
  restrictedCarTier = eCarTier::None;
}
void MissionData::SetCarRestriction(eCarType type, eCarTier tier) {
  restrictedCarID.clear();
  restrictedCarType = type;
  restrictedCarTier = tier;
}

Shared<UserCarData> MissionData::LastCarUsed() const {
  return lastCarUsedGuid.empty() ? nullptr : Storage::User().GarageData().GetCar(lastCarUsedGuid);
}
void MissionData::SetLastCarUsed(Shared<UserCarData> car) {
  lastCarUsedGuid = car ? car->GUID() : "";
  SetMissionProgressCache();
}

// ---- progress

void MissionData::SetProgress(int to) {
  if (mission->singleRaceGoal && to < required) return;
  const int previousProgress = std::exchange(progress, engine::Clamp(to, 0, required));
  if (progress != previousProgress) changeNumber = Server::NextSequenceNumber();
  SetMissionProgressCache();
}
void MissionData::IncrementProgress(int amount) {
  if (mission->singleRaceGoal && amount < required) return;  // the goal must be reached in a single race
  SetProgress(progress + amount);
}
void MissionData::SetProgressAsSeen() {
  lastSeenProgress = progress;
  SetMissionProgressCache();
}
void MissionData::IncrementAttempts() {
  ++attempts;
  changeNumber = Server::NextSequenceNumber();
  SetMissionProgressCache();
}

// ---- rewards

int MissionData::GetCardsAmount() const {
  if (mission->cardsRarity == eRarity::None) return 0;
  if (mission->cardsRarity != eRarity::Adaptive) return ScaledByDifficulty(mission->cardsMin, mission->cardsMax);
  const auto car = IsComplete() ? LastCarUsed() : nullptr;
  const Row<DAdaptiveMissionReward> reward = GetAdapativeRewardTable(car.get());
  return reward ? reward->GetCardCount(car->DCar()->rarity) : 0;
}

Row<DRewardable> MissionData::GetCardType() {
  if (mission->cardsRarity == eRarity::Adaptive) {
    const auto car = LastCarUsed();
    return car ? car->DCar() : nullptr;
  }
  if (!cardReward) cardReward = DRewardable::FindRandomRewardableOfRarity(mission->cardsRarity, DCar::GetAllOwnedCars());
  return cardReward;
}

// Returns the row for the car's next upgrade level, or the row with the highest level if the car's next level is above that. Null
// without a car, or if the sheet has no row for the level.
Row<DAdaptiveMissionReward> MissionData::GetAdapativeRewardTable(const UserCarData* car) {
  if (!car) return nullptr;
  const int level = car->GetUpgradeLevel() + 1;
  Row<DAdaptiveMissionReward> highest;
  for (Row<DAdaptiveMissionReward> reward : Data_Missions::AdaptiveMissionRewards()) {
    if (reward->upgradeLevel == level) return reward;
    if (!highest || reward->upgradeLevel >= highest->upgradeLevel) highest = reward;
  }
  return highest && level >= highest->upgradeLevel ? highest : nullptr;
}

// ---- texts

float MissionData::GetDistanceRoundedAmount(float meters) {
  const float step = UserSettingsData::MetricUnits() ? .1f : .25f;
  constexpr float tolerance = .0001f;  // otherwise, rounding errors could turn 2.4 into 2.5
  return std::ceil(DzMath::MetersToDistance(meters) / step - tolerance) * step;
}

std::string MissionData::GetRequiredAmountText() {
  using StringHelpers::MakeBold;
  if (mission->condition == Goal::DistanceDriven)
    return MakeBold(Norv::Extensions::Trim(  // Russian units end in blanks, and more text follows
        StringHelpers::FormatShort(GetDistanceRequiredRoundedAmount()) + engine::ToUpper(UserSettingsData::DistanceUnitName())));
  if (required > 1 || !mission->race) return MakeBold(std::to_string(required));
  // The race's requirement follows from the mission's parameters and its seed, as when the race starts.
  const ScopedRandomSeed scopedSeed(seed);
  mission->SetMissionParameters(shared_from_this());
  return MakeBold(std::to_string(mission->race->GetRaceRequiredAmount()));
}

DMissionDialogueSet::eRelationship MissionData::Relationship() const {
  const Row<DStoryCharacter> character = mission->dialogue->GetCharacter();
  return Storage::User().MissionsData().GetCharacterProgress(character ? character->id : "");
}
float MissionData::DistanceProgressAmount() const {
  return progress < required ? DzMath::MetersToDistance(float(progress)) : GetDistanceRequiredRoundedAmount();
}

Row<DMissionDialogue> MissionData::GetMissionStartDialogue() const {
  return mission->dialogue ? mission->dialogue->GetRandomStartDialogue(seed, Relationship()) : nullptr;
}
Row<DMissionDialogue> MissionData::GetMissionWinDialogue() const {
  return mission->dialogue ? mission->dialogue->GetRandomWinDialogue(Relationship()) : nullptr;
}
Row<DMissionDialogue> MissionData::GetMissionLoseDialogue() const {
  return mission->dialogue ? mission->dialogue->GetRandomLoseDialogue(Relationship()) : nullptr;
}
std::vector<std::string> MissionData::GetMissionCharacters() const {
  std::vector<std::string> characters;
  std::set<const DDialogue*> visited;  // conversations may contain loops
  Row<DDialogue> line = GetMissionStartDialogue();
  while (line && !visited.contains(line)) {
    visited.insert(line);
    if (std::ranges::find(characters, line->storyCharacter) == characters.end()) characters.push_back(line->storyCharacter);
    line = line->FindDialogue(line->nextConvo);
  }
  return characters;
}

// ---- cache on the device

// Each value of a mission has its own key. DeleteMissionCache lists all keys.
static std::string StorageKey(int slot, const char* name) { return "mission_" + std::to_string(slot) + name; }

// Stores the values that change with the player's progress.
void MissionData::SetMissionProgressCache() const {
  Storage::Set(StorageKey(slot, "_prog"), progress);
  Storage::Set(StorageKey(slot, "_seenProg"), lastSeenProgress);
  Storage::Set(StorageKey(slot, "_serverProg"), serverProgress);
  Storage::Set(StorageKey(slot, "_lastCar"), lastCarUsedGuid);
  Storage::Set(StorageKey(slot, "_attempts"), attempts);
  Storage::Set(StorageKey(slot, "_serverAttempts"), serverAttempts);
  Storage::Set(StorageKey(slot, "_claimed"), isClaimed);
}

void MissionData::SetMissionCache(Shared<MissionData> data, int slot) {
  if (!data) return DeleteMissionCache(slot);
  Storage::Set(StorageKey(slot, "_id"), data->mission->id);
  Storage::Set(StorageKey(slot, "_seed"), data->seed);
  Storage::Set(StorageKey(slot, "_difficulty"), data->difficulty);
  Storage::Set(StorageKey(slot, "_carID"), data->restrictedCarID);
  Storage::Set(StorageKey(slot, "_carType"), data->restrictedCarType);
  Storage::Set(StorageKey(slot, "_carTier"), data->restrictedCarTier);
  data->SetMissionProgressCache();
}

void MissionData::DeleteMissionCache(int slot) {
  for (const char* name : {"_id", "_seed", "_difficulty", "_carID", "_carType", "_carTier", "_prog", "_seenProg", "_serverProg",
           "_lastCar", "_attempts", "_serverAttempts", "_claimed"})
    Storage::Delete(StorageKey(slot, name));
}

Shared<MissionData> MissionData::LoadMissionCache(int slot) {
  const Row<DMission> mission = DMission::GetMission(Storage::Get(StorageKey(slot, "_id"), std::string()));
  if (!mission) return nullptr;
  auto data = engine::MakeShared<MissionData>(
      slot, mission, Storage::Get(StorageKey(slot, "_seed"), 0), Storage::Get(StorageKey(slot, "_difficulty"), 0.f));
  data->restrictedCarID = Storage::Get(StorageKey(slot, "_carID"), std::string());
  data->restrictedCarType = Storage::Get(StorageKey(slot, "_carType"), eCarType::None);
  data->restrictedCarTier = Storage::Get(StorageKey(slot, "_carTier"), eCarTier::None);
  data->CalculateCoreMissionData();  // the permitted cars determine the difficulty

  data->progress = Storage::Get(StorageKey(slot, "_prog"), 0);
  data->lastSeenProgress = Storage::Get(StorageKey(slot, "_seenProg"), 0);
  data->serverProgress = Storage::Get(StorageKey(slot, "_serverProg"), 0);
  data->lastCarUsedGuid = Storage::Get(StorageKey(slot, "_lastCar"), std::string());
  data->attempts = Storage::Get(StorageKey(slot, "_attempts"), 0);
  data->serverAttempts = Storage::Get(StorageKey(slot, "_serverAttempts"), 0);
  data->isClaimed = Storage::Get(StorageKey(slot, "_claimed"), false);
  return data;
}
