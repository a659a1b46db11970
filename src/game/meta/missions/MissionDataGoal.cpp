// What a mission requires, and how strong its opponents are. Both depend on its difficulty.
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/EndlessTakedown.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"

using Goal = DMission::eGoalCondition;

// Returns the game mode that has to be played; null if the mission doesn't require one.
static Row<DGameMode> RequiredGameMode(const DMission& mission) {
  if (mission.MissionType != DMission::eMissionType::GameModeMission) return nullptr;
  if (const Row<DGameMode> challenge = Data_Gameplay::Challenges().Item(mission.gameMode)) return challenge;
  return Data_Gameplay::Versus().Item(mission.gameMode);
}

void MissionData::CalculateCoreMissionData() {
  cardReward = nullptr;
  required = CalculateRequiredAmount();
  restrictedGameMode = RequiredGameMode(*mission);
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

// ---- the required amount

// Returns the points for a win in the player's league, or else in the first league; 0 if unknown.
static int PointsForWin() {
  const auto versus = Storage::User().ProgressData().GetLeagueStanding();
  Row<DVersusLeague> league = versus ? versus->CurrentLeague() : nullptr;
  static const std::string raceOfFirstLeague = "Versus_1v1_League01_Race01";
  if (!league || league->pointsPerPosition.empty()) league = DVersusLeague::GetLeagueByTrackID(raceOfFirstLeague);
  return league && !league->pointsPerPosition.empty() ? league->pointsPerPosition[0] : 0;
}

static int RoundToWins(float points) {
  const int pointsForWin = PointsForWin();
  return pointsForWin ? int(std::nearbyint(points / float(pointsForWin))) * pointsForWin : 0;
}

// Returns the lowest amount of cash that any endless takedown race asks for. In these races, the points are the earned cash.
static int MinTakedownCash() {
  int minimum = std::numeric_limits<int>::max();
  for (Row<DEndlessTakedown> run : Data_Gameplay::EndlessTakedown())
    minimum = std::min(minimum, run->cashStandardTarget.empty() ? 1 : run->cashStandardTarget[0]);
  return minimum;
}

int MissionData::CalculateRequiredAmount() const {
  const int min = mission->goalRequirementMin;
  const int max = mission->goalRequirementMax;
  if (min <= 0 || max <= 0) return 1;  // the mission has no amount: doing it once is enough
  const float amount = difficulty * float(max - min) + float(min);
  switch (mission->condition) {
    case Goal::VersusPoints: return RoundToWins(amount);
    case Goal::TakedownPoints: {
      const int minimum = MinTakedownCash();
      return amount < float(minimum) ? minimum : RoundTakedownScoreRequirement(amount);
    }
    default: return int(std::floor(amount));
  }
}

int MissionData::RoundTakedownScoreRequirement(float score) {
  float step = 100;
  if (score < 1000) step = 10;
  if (score < 100) step = 5;
  return int(std::nearbyint(score / step) * step);
}

// ---- not called by the game yet

int MissionData::RoundDistanceRequirement(float distance) {
  float step = 100;
  if (distance < 1000) step = 10;
  if (distance < 100) step = 5;
  if (distance < 10) step = 1;
  return int(std::ceil(distance / step) * step);
}
