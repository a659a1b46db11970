#include "game/race/session/RacePreparation.h"
#include "engine/storage/Resources.h"
#include "game/data/races/RaceOpponent.h"
#include "game/race/replays/DGhost.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/RaceLoader.h"
#include "game/race/takedowns/EndlessTakedownLogic.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "toolkit/assets/ResourceDirectory.h"

using namespace engine;
using KovraEngine::TrackManager, KovraEngine::TrackPiece, KovraEngine::Vehicles::VehicleDescriptor;

// Routines are created on lines of their own because of g++ 12; see docs/engine.md.
static Routine Preload(Row<DRace> race) {
  const auto controller = Resources::LoadAsync<GameEngine>("GameEngine");
  while (!controller->IsDone()) co_await NextFrame();
  Routine road = RacePreparation::LoadRoad(race);
  co_await road;
  Routine cars = RacePreparation::LoadCars(race, /*player=*/nullptr, /*ghosts=*/{}, /*logic=*/nullptr);
  co_await cars;
}
void RacePreparation::Begin(Row<DRace> race) {
  const Ref<RaceLoader> loader = RaceLoader::Instance();
  if (loader && race) loader->StartRoutine(Preload(race));
}

// ---- length of a time trial's road

static constexpr float turretFactor = .84f;  // shortens roads with turrets, which are dangerous enough without their full length

// The letters of a race's story decide which dangers its road has: M brings missiles, F turrets. See content/tracks/Dangers.cpp.
static bool HasMissiles(DRace& race) { return race.HasStoryID(NODE_ID::M); }
static bool HasTurrets(DRace& race) { return race.HasStoryID(NODE_ID::F); }

// Returns the length of the road as a share of the time limit: the harder the race, the shorter its road.
static float LengthFactor(DRace& race) {
  constexpr float careFactor = .32f;  // with a damage limit, the player must brake often
  constexpr float missileFactor = .72f;
  constexpr float usualFactor = 1.05f;
  if (race.damageLimit > 0) return careFactor;
  if (HasMissiles(race)) return missileFactor;
  return HasTurrets(race) ? turretFactor : usualFactor;
}

// Faster cars get a longer road, but only by half of what they are faster, so they still finish earlier. Races for cars below the
// reference PI are driven by new players, and are made easier than the slower car alone requires.
static float PIFactor(float pi) {
  constexpr float referencePI = 900;
  const float extraPI = pi - referencePI;
  const float factorPerPI = extraPI > 0 ? .00008f : .00033f;
  return 1 + factorPerPI * extraPI;
}

// Fast cars are wrecked sooner, most of all with endless boost. On a road of at most this length in s, a clumsy player survives
// about half of the races.
static float MaxSeconds(DRace& race, float pi) {
  constexpr float endlessBoostFactor = .7f;
  const float maxSeconds = std::max(140 - .06f * pi, 50.f);  // 86 s for a car of PI 900
  if (race.isMoostMode) return maxSeconds * endlessBoostFactor;
  return HasTurrets(race) ? maxSeconds * turretFactor : maxSeconds;
}

// Returns the length of the road, as the seconds that a practised player needs for it at full speed.
static int RoadSeconds(DRace& race) {
  constexpr float rainFactor = .9f;  // long slides cost time
  const bool isRaining =
      race.colorGradeOverride == EnumNames<COLORGRADE_ENVIRONMENT>::Of(COLORGRADE_ENVIRONMENT::cgScheme_LAOvercast);
  const float pi = float(race.GetIdealPI());
  const float seconds = race.timeLimit * LengthFactor(race) * (isRaining ? rainFactor : 1) * PIFactor(pi);
  return int(std::min(seconds, MaxSeconds(race, pi)));
}

// Returns the path of the race's level. For a time trial, it also describes the road to generate: "@90care" means a road of 90 s on
// which damage is limited. LevelName.cpp reads this description.
std::string RacePreparation::LevelPath(Row<DRace> race) {
  const std::string path = ResourceDirectory::engineLevel + race->GetLevelLoadPath();
  if (race->raceMode != DRace::eRaceMode::TimeTrial) return path;
  return path + "@" + std::to_string(RoadSeconds(*race)) + (race->damageLimit > 0 ? "care" : "");
}

Routine RacePreparation::LoadRoad(Row<DRace> race) {
  const auto level = Resources::LoadAsync<LevelController>(LevelPath(race));
  while (!level->IsDone()) co_await NextFrame();
  const Ref<TrackManager> track = level->Result() ? level->Result()->trackManager : nullptr;
  if (!track || !track->useFixedTrackSet) co_return;
  std::vector<Shared<ResourceRequest<TrackPiece>>> loads;
  for (const std::string& id : track->fixedTrackPieceIDSequence)
    loads.push_back(Resources::LoadAsync<TrackPiece>(TrackManager::getFullPath(id)));
  loads.push_back(Resources::LoadAsync<TrackPiece>(TrackManager::getFullPath(track->fixedTrackPostrollID)));
  for (auto& load : loads)
    while (!load->IsDone()) co_await NextFrame();
}

// Loads the models of the cars in advance. Cars are built synchronously when they spawn, and loading takes most of that time.
Routine RacePreparation::LoadCars(
    Row<DRace> race, Shared<DGhost> player, std::vector<Shared<DGhost>> ghosts, KovraEngine::Gameplay::IGameplayLogic* logic) {
  std::vector<VehicleDescriptor> descriptors;
  for (auto& ghost : ghosts)
    if (ghost) descriptors.push_back(ghost->VehicleDescriptor());
  if (player) descriptors.push_back(player->VehicleDescriptor());
  if (const auto* takedowns = dynamic_cast<KovraEngine::Gameplay::EndlessTakedown::EndlessTakedownLogic*>(logic)) {
    std::ranges::copy(takedowns->OpponentDescriptors(player ? player->carPI : 0), std::back_inserter(descriptors));
  } else {
    for (auto& opponent : race->raceOpponents)
      if (opponent) descriptors.push_back(opponent->VehicleDescriptor());
  }
  Routine loading = KovraEngine::Vehicles::VehicleBuilder::LoadModels(std::move(descriptors));
  co_await loading;
}
