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

static Routine LoadAhead(Row<DRace> race) {
  const auto controller = Resources::LoadAsync<GameEngine>("GameEngine");
  while (!controller->IsDone()) co_await NextFrame();
  Routine road = RacePreparation::LoadRoad(race);
  co_await road;
  Routine cars = RacePreparation::LoadCars(race, nullptr, {}, nullptr);
  co_await cars;
}
void RacePreparation::Begin(Row<DRace> race) {
  const Ref<RaceLoader> loader = RaceLoader::Instance();
  if (loader && race) loader->StartRoutine(LoadAhead(race));
}

// s that somebody practised would take, driving as fast as can be, for the road of a race against the clock. Whoever must bring the
// car home with hardly a scratch has time to brake, and missiles and turrets are enough of a danger on a shorter road. A better car
// than usual is faster, and keeps half of that. Those for weaker ones are driven by new players, and are spared more than the car is
// slower. In the rain long slides cost time. And the faster a car is, the sooner it is a wreck, most of all with a boost without end:
// however much time there is, no road is longer than somebody clumsy survives half of the times.
static int TimeOnTheRoad(DRace& race, bool isForCare) {
  constexpr float fast = 1.05f, withCare = .32f, underFire = .72f, byTurrets = .84f, inRain = .9f, usualPI = 900;
  const float pi = float(race.GetIdealPI()), better = pi - usualPI, perPI = better > 0 ? .00008f : .00033f;
  const bool isByTurrets = race.HasStoryID(NODE_ID::F);
  const float share = isForCare ? withCare : race.HasStoryID(NODE_ID::M) ? underFire : isByTurrets ? byTurrets : fast;
  const bool rains = race.colorGradeOverride == EnumNames<COLORGRADE_ENVIRONMENT>::Of(COLORGRADE_ENVIRONMENT::cgScheme_LAOvercast);
  const float time = race.timeLimit * share * (rains ? inRain : 1) * (1 + perPI * better);
  const float longest = std::max(140 - .06f * pi, 50.f) * (race.isMoostMode ? .7f : isByTurrets ? .84f : 1);
  return int(std::min(time, longest));
}

std::string RacePreparation::PathOfLevel(Row<DRace> race) {
  const std::string usual = ResourceDirectory::engineLevel + race->GetLevelLoadPath();
  if (race->raceMode != DRace::eRaceMode::TimeTrial) return usual;
  const bool isForCare = race->damageLimit > 0;
  return usual + "@" + std::to_string(TimeOnTheRoad(*race, isForCare)) + (isForCare ? "care" : "");
}

Routine RacePreparation::LoadRoad(Row<DRace> race) {
  const auto level = Resources::LoadAsync<LevelController>(PathOfLevel(race));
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

// Cars are built at once when they are spawned; what takes long about them is made before.
Routine RacePreparation::LoadCars(
    Row<DRace> race, Shared<DGhost> player, std::vector<Shared<DGhost>> ghosts, KovraEngine::Gameplay::IGameplayLogic* logic) {
  std::vector<VehicleDescriptor> looks;
  ghosts.push_back(player);
  for (auto& ghost : ghosts)
    if (ghost) looks.push_back(ghost->VehicleDescriptor());
  if (const auto* takedowns = dynamic_cast<KovraEngine::Gameplay::EndlessTakedown::EndlessTakedownLogic*>(logic))
    std::ranges::copy(takedowns->Looks(player ? player->carPI : 0), std::back_inserter(looks));
  else
    for (auto& opponent : race->raceOpponents)
      if (opponent) looks.push_back(opponent->VehicleDescriptor());
  Routine loading = KovraEngine::Vehicles::VehicleBuilder::LoadModels(std::move(looks));
  co_await loading;
}
