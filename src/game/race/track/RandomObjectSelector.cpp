#include "game/race/track/RandomObjectSelector.h"
#include "core/NonGameplayRandom.h"
#include "core/RandomNorv.h"
#include "core/TextHash.h"
#include "engine/core/Declaration.h"
#include "engine/core/Random.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"

using engine::Ref;

REGISTER(RandomObjectSelector);

void RandomObjectSelector::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(isDecoration);
}

void RandomObjectSelector::AtFirstFrame() {
  const auto& possibleObjects = object->Children();
  if (possibleObjects.empty()) return;
  for (const auto& child : possibleObjects) child->SetActive(false);
  const int chosen = Draw(int(possibleObjects.size()));
  possibleObjects[size_t(chosen)]->SetActive(true);
}

int RandomObjectSelector::Draw(int count) const {
  // Obstacles, such as a broken-down lorry, use the game's random numbers, which the race's seed determines: recorded cars drive
  // around the same ones, and all players on a leaderboard get the same road.
  if (!isDecoration) return RandomNorv::Range(0, count);

  // Decoration must not change these numbers. With a seed, it still looks the same at the same position.
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<KovraEngine::TrackManager> track = race && race->Level() ? race->Level()->trackManager : nullptr;
  if (!track || !track->UsesSeed()) return NonGameplayRandom().Range(0, count);
  const uint32_t positionSeed = uint32_t(int(engine::PositionOf(*this).z));  // whole metres
  const uint32_t seed = TextHash(object->name, uint32_t(track->MasterSeed()) + positionSeed);
  return engine::RandomGenerator(int32_t(seed)).Range(0, count);
}
