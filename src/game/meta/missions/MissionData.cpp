/*
 * Keeps a mission in step with both the play on this device and the server. Progress and attempts
 * exist twice, as the local count and as the server's last known count. Local changes to them draw
 * a sequence number, by which a later response can tell whether its call already contained them;
 * if not, the local counts stay. Changes of progress go straight to the device's cache. Rewards
 * are worked out on demand from the difficulty or the last used car.
 */
#include "game/meta/missions/MissionData.h"
#include "core/extensions/EnumHelpers.h"
#include "game/data/cars/DCar.h"
#include "game/data/missions/DAdaptiveMissionReward.h"
#include "game/data/sheets/missions/AdaptiveMissionRewards.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/server/Server.h"

using engine::Shared, engine::Value;

// The mission must not be null, as the calculation reads its row.
MissionData::MissionData(int slot, Row<DMission> mission, int seed, float difficulty)
    : slot(slot), mission(mission), seed(seed), difficulty(difficulty) {
  CalculateCoreMissionData();
}

// ---- server responses

void MissionData::SetDataFromServer(const Value& data, const DServerCall& call) {
  const Row<DMission> newMission = DMission::GetMission(data["missionID"].AsText());
  // Throws before a field is changed, so the object keeps its previous mission.
  if (!newMission) throw std::invalid_argument("unknown mission: " + data["missionID"].AsText());

  // Another mission, or another run of the same one, starts without progress.
  const Row<DMission> previousMission = std::exchange(mission, newMission);
  const int previousSeed = std::exchange(seed, data["seed"].AsInt());
  if (mission != previousMission || seed != previousSeed) {
    // Has to happen before SetUpdateDataFromServer. Otherwise, unsent progress of the previous
    // mission could be kept and counted for the new one.
    progress = serverProgress = attempts = serverAttempts = lastSeenProgress = 0;
    changeNumber = 0;
  }

  // For example, 250000 from the server becomes 0.25.
  difficulty = float(data["difficulty"].AsLong()) / difficultyScale;
  restrictedCarID = data["carName"].AsText();
  restrictedCarType = EnumHelpers::ToEnum(data["carType"].AsText(), eCarType::None);
  restrictedCarTier = EnumHelpers::ToEnum(data["carTier"].AsText(), eCarTier::None);
  SetUpdateDataFromServer(data, call);
  if (serverProgress == 0) lastSeenProgress = 0;  // the next toast shows the progress from its start
  // Comes after the difficulty and the restrictions are set, because the requirement and the
  // performance index follow from them. It also forgets the drawn card reward.
  CalculateCoreMissionData();
}

// Returns true if this call has sent all progress made on this device. Otherwise, the progress is kept for the next call.
bool MissionData::ServerKnowsAllProgress(const DServerCall& call) const {
  const Value& sentProgress = call.PassedData()["missionsPoints"];  // by slot; the server counts slots from 1
  const bool wasSent = !HasProgressChanged() || sentProgress.Has(std::to_string(slot + 1));
  // If a call sends progress 3 and the player reaches 4 before the response arrives, the 3 in the
  // response must not replace the 4.
  const bool hasChangedSinceCall = call.GetServer().IsOlderThan(changeNumber);
  return wasSent && !hasChangedSinceCall;
}

void MissionData::SetUpdateDataFromServer(const Value& data, const DServerCall& call) {
  // Has to be asked first, since it compares the local counts with the server counts that the next
  // lines overwrite.
  const bool takesServerProgress = ServerKnowsAllProgress(call);
  serverProgress = data["points"].AsInt();
  serverAttempts = data["attempts"].AsInt();
  if (takesServerProgress) {
    progress = serverProgress;
    attempts = serverAttempts;
  }
  const std::string& status = data["status"].AsText();
  isClaimed = status == "claimed" || status == "skipped";
  // Only the id is kept, since on a new device the garage is loaded after the missions.
  if (data["lastCar"].IsMap()) lastCarUsedGuid = data["lastCar"]["carID"].ToText();
  SetMissionProgressCache();
}

// ---- permitted cars

static DCar::Restriction RestrictionOf(const MissionData& mission) {
  return {.type = mission.RestrictedCarType(), .tier = mission.RestrictedCarTier(), .cars = {mission.RestrictedCarID()}};
}
bool MissionData::HasCarRestriction() const { return DCar::HasCarRestriction(RestrictionOf(*this)); }
bool MissionData::ValidateCarRestriction(Row<DCar> car) const { return DCar::ValidateCarRestriction(car, RestrictionOf(*this)); }

// Both overloads replace the whole restriction, so that an id never remains beside a type or tier.
// PermittedCars would let the id win.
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

// ---- progress

void MissionData::SetProgress(int to) {
  // For such a goal, any lower value is ignored, even a reset to 0.
  if (mission->singleRaceGoal && to < required) return;
  const int previousProgress = std::exchange(progress, engine::Clamp(to, 0, required));
  // The number is drawn only for a real change. With 10 required and a progress of 8, adding 5
  // gives 10; adding more changes nothing and draws no number.
  if (progress != previousProgress) changeNumber = Server::NextSequenceNumber();
  SetMissionProgressCache();
}
void MissionData::IncrementProgress(int amount) {
  // The amount itself has to reach the goal, because SetProgress sees only the sum: with 10
  // required, two races with 6 each don't count.
  if (mission->singleRaceGoal && amount < required) return;
  SetProgress(progress + amount);
}
// Draws no sequence number, since what the player has seen isn't part of the progress that is
// compared with the server's.
void MissionData::SetProgressAsSeen() {
  lastSeenProgress = progress;
  SetMissionProgressCache();
}
void MissionData::IncrementAttempts() {
  ++attempts;
  changeNumber = Server::NextSequenceNumber();
  SetMissionProgressCache();
}

Shared<UserCarData> MissionData::LastCarUsed() const {
  return lastCarUsedGuid.empty() ? nullptr : Storage::User().GarageData().GetCar(lastCarUsedGuid);
}
void MissionData::SetLastCarUsed(Shared<UserCarData> car) {
  lastCarUsedGuid = car ? car->GUID() : "";
  SetMissionProgressCache();
}

// ---- rewards

int MissionData::GetCardsAmount() const {
  if (mission->cardsRarity == eRarity::None) return 0;
  // Rounded down: 2 to 7 cards at difficulty 0.5 give 4.
  if (mission->cardsRarity != eRarity::Adaptive) return ScaledByDifficulty(mission->cardsMin, mission->cardsMax);
  // An adaptive amount is 0 until the mission is complete, as the last used car can still change.
  // Without a car there is no reward row either, so the car isn't read below.
  const auto car = IsComplete() ? LastCarUsed() : nullptr;
  const Row<DAdaptiveMissionReward> reward = GetAdapativeRewardTable(car.get());
  return reward ? reward->GetCardCount(car->DCar()->rarity) : 0;
}

// An adaptive reward follows the last used car at each call. Otherwise the drawn car is kept, so
// that repeated calls agree.
Row<DRewardable> MissionData::GetCardType() {
  if (mission->cardsRarity == eRarity::Adaptive) {
    const auto car = LastCarUsed();
    return car ? car->DCar() : nullptr;
  }
  if (!cardReward) cardReward = DRewardable::FindRandomRewardableOfRarity(mission->cardsRarity, DCar::GetAllOwnedCars());
  return cardReward;
}

// A car at upgrade level 3 looks for the row of level 4. If the sheet has rows for 1, 2 and 4,
// level 6 gets the row of 4, but level 3 falls into the gap and gets null.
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
