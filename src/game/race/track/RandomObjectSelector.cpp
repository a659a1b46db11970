#include "game/race/track/RandomObjectSelector.h"
#include "core/NonGameplayRandom.h"
#include "core/RandomNorv.h"
#include "core/TextHash.h"
#include "engine/core/Declaration.h"
#include "engine/core/Random.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "game/race/track/TrackManager.h"

REGISTER(RandomObjectSelector);

void RandomObjectSelector::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(isDecoration);
}

void RandomObjectSelector::AtFirstFrame() {
  const auto& possibleObjects = object->Children();
  if (possibleObjects.empty()) return;
  for (const auto& child : possibleObjects) child->SetActive(false);
  const int chosen = ChooseIndex(int(possibleObjects.size()));
  possibleObjects[size_t(chosen)]->SetActive(true);
}

int RandomObjectSelector::ChooseIndex(int count) const {
  // Obstacles, such as a broken-down lorry, use the game's random numbers, which the race's seed determines: recorded cars drive
  // around the same obstacles, and all players on a leaderboard get the same road.
  if (!isDecoration) return RandomNorv::Range(0, count);

  // Decoration must not draw from the game's random numbers, or else it would change the obstacles. On a track with a seed, it
  // still looks the same each time, since its choice depends on the seed and its position.
  const engine::Ref<KovraEngine::TrackManager> track = KovraEngine::TrackManager::OfRace();
  if (!track || !track->UsesSeed()) return NonGameplayRandom().Range(0, count);
  const int z = int(engine::PositionOf(*this).z);  // whole metres
  const uint32_t seed = TextHash(object->name, uint32_t(track->MasterSeed()) + uint32_t(z));
  return engine::RandomGenerator(int32_t(seed)).Range(0, count);
}
