#include "content/tracks/Destinations.h"
#include "content/tracks/AreaInfo.h"
#include "content/tracks/Stories.h"
#include "engine/storage/Resources.h"
#include "game/race/session/TriggerRaceEnd.h"
#include "game/race/setpieces/Runaway.h"
#include "game/race/track/ContextualTrackObject.h"
#include "game/race/track/FilledWhenNear.h"

using KovraEngine::ContextualTrackObject;

namespace content {

namespace {
// Something at a destination. DestinationModels.cpp makes most of these things.
struct Thing {
  const char* path;
  float z;      // m along the road
  float d = 0;  // m to the right of its middle
  float h = 0;  // m above it
};
struct Destination {
  NODE_ID story;
  std::vector<Thing> things;
};
}  // namespace

static const Destination destinations[] = {
    {Story::convoy,
        {
            {.path = "Track/Beacon", .z = 14},
            {.path = "Track/ArmyLorry", .z = 34, .d = 8.2f},
            {.path = "Track/ArmyLorry", .z = 46, .d = 8.2f},
            {.path = "Track/ArmyLorry", .z = 58, .d = 8.2f},
            {.path = "Track/ArmyLorry", .z = 66, .d = -8},
            {.path = "Track/Mast", .z = 22, .d = 14},
        }},
    {Story::bomb,
        {
            {.path = "Track/Beacon", .z = 14},
            {.path = "Track/Bomb", .z = 40, .d = 7.6f},
            {.path = "Track/ArmyLorry", .z = 50, .d = 8.2f},
        }},
    {Story::rockets,
        {
            {.path = "Track/Beacon", .z = 14},
            {.path = "Track/Rocket", .z = 30, .d = 9.4f, .h = .1f},
            {.path = "Track/Rocket", .z = 42, .d = 9.4f, .h = .1f},
            {.path = "Track/Rocket", .z = 36, .d = -9.4f, .h = .1f},
        }},
};

void AddDestinations(SceneObject& runOut, const Piece& piece) {
  constexpr float besideRoad = 10;  // m from the road's middle; in areas below ground, there is rock beyond
  for (const Destination& destination : destinations) {
    const Ref<SceneObject> holder = SceneObject::Create("destination", &runOut);
    LimitToStory(*holder, destination.story);
    const Ref<FilledWhenNear> contents = holder->Add<FilledWhenNear>();
    for (const Thing& thing : destination.things) {
      const bool hasRoom = HasSky(piece.area) || std::abs(thing.d) < besideRoad;
      if (!hasRoom) continue;
      const Vector3 position = piece.PositionAt(thing.z, thing.d, thing.h);
      contents->things.push_back({.path = thing.path, .position = position, .yaw = piece.Yaw(thing.z) * Rad2Deg});
    }
  }
}

void AddArrival(SceneObject& level) {
  constexpr float distance = 4;  // m from the finish line
  const Ref<SceneObject> holder = SceneObject::Create("arrival", &level);
  holder->Add<ContextualTrackObject>()->disableInModes = ContextualTrackObject::allModesButTimeTrials;
  const Ref<TriggerRaceEnd> end = holder->Add<TriggerRaceEnd>();
  end->PlayStandardVictorySequence = true;
  const Ref<DistanceTriggerer> trigger = holder->Add<DistanceTriggerer>();
  trigger->m_Distance = -distance;  // below 0: from the finish
  trigger->m_Triggerables = {end};
}

void AddRunaway(SceneObject& level) {
  const Ref<SceneObject> lorry = Resources::Load<SceneObject>("Track/RocketOnWheels")->Copy(&level);
  lorry->Add<KovraEngine::Runaway>()->race = "HeroEscort_Round_05_Race02";  // "Catch the missile"
}

}  // namespace content
