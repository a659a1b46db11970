// Places the models of ArmyModels.cpp behind the finish, and ends races against the clock there.
#include "content/tracks/Destinations.h"
#include "content/cars/ModelPieces.h"
#include "content/tracks/Dressing.h"
#include "content/tracks/Scheme.h"
#include "content/tracks/Stories.h"
#include "engine/physics/Collider.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/session/TriggerRaceEnd.h"
#include "game/race/setpieces/Runaway.h"
#include "game/race/track/ContextualTrackObject.h"
#include "game/race/track/FilledWhenNear.h"
#include "game/race/track/TrackMarkers.h"
#include "game/race/track/Triggers.h"

using KovraEngine::ContextualTrackObject;

namespace content {

namespace {
struct Thing {  // ArmyModels.cpp makes most of these
  const char* path;
  float z;      // m along the road
  float d;      // m to the right of its middle
  float h = 0;  // m above it
};
struct Destination {
  NODE_ID story;
  std::vector<Thing> things;
};
}  // namespace

static const std::vector<Destination>& Destinations() {
  static const std::vector<Destination> all{
      {Story::convoy,
          {{"Track/Beacon", 14, 0}, {"Track/ArmyLorry", 34, 8.2f}, {"Track/ArmyLorry", 46, 8.2f}, {"Track/ArmyLorry", 58, 8.2f},
              {"Track/ArmyLorry", 66, -8}, {"Track/Mast", 22, 14}}},
      {Story::bomb, {{"Track/Beacon", 14, 0}, {"Track/Bomb", 40, 7.6f}, {"Track/ArmyLorry", 50, 8.2f}}},
      {Story::rockets,
          {{"Track/Beacon", 14, 0}, {"Track/Rocket", 30, 9.4f, .1f}, {"Track/Rocket", 42, 9.4f, .1f},
              {"Track/Rocket", 36, -9.4f, .1f}}},
  };
  return all;
}

void AddDestinations(SceneObject& runOut, const Piece& piece) {
  constexpr float besideRoad = 10;  // m from the road's middle; in areas below ground, there is rock beyond
  for (const Destination& destination : Destinations()) {
    const Ref<SceneObject> holder = SceneObject::Create("destination", &runOut);
    LimitToStory(*holder, destination.story);
    const Ref<FilledWhenNear> contents = holder->Add<FilledWhenNear>();
    for (const Thing& thing : destination.things) {
      const bool hasRoom = HasSky(piece.area) || std::abs(thing.d) < besideRoad;
      if (hasRoom)
        contents->things.push_back({thing.path, piece.PositionAt(thing.z, thing.d, thing.h), piece.Yaw(thing.z) * Rad2Deg});
    }
  }
}

void AddRunaway(SceneObject& level) {
  const Ref<SceneObject> lorry = Resources::Load<SceneObject>("Track/RocketOnWheels")->Copy(&level);
  lorry->Add<KovraEngine::Runaway>()->race = "HeroEscort_Round_05_Race02";  // "Catch the missile"
}

void AddArrival(SceneObject& level) {
  // Races against the clock end this many m before the finish line; races against opponents end at the line itself.
  constexpr float distance = 4;
  const Ref<SceneObject> holder = SceneObject::Create("arrival", &level);
  holder->Add<ContextualTrackObject>()->disableInModes = ContextualTrackObject::allModesButTimeTrials;
  const Ref<TriggerRaceEnd> end = holder->Add<TriggerRaceEnd>();
  end->PlayStandardVictorySequence = true;
  const Ref<DistanceTriggerer> trigger = holder->Add<DistanceTriggerer>();
  trigger->m_Distance = -distance;
  trigger->m_Triggerables = {end};
}

}  // namespace content
