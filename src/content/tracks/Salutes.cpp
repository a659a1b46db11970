#include "content/tracks/Salutes.h"
#include "content/tracks/Dressing.h"
#include "content/tracks/Fireworks.h"
#include "engine/animation/Timeline.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/cinematics/GameTimeline.h"
#include "game/race/effects/Explosion.h"
#include "game/race/track/ContextualTrackObject.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TriggerActions.h"
#include "game/race/track/Triggers.h"

using KovraEngine::ContextualTrackObject;

namespace content {

// ---- a salute

// Adds an explosion, which plays the sound and starts the fireworks below it. distance: m from the player to the fireworks
static Ref<Explosion> AddBang(SceneObject& salute, float distance) {
  const Ref<SceneObject> shells = SceneObject::Create("shells", &salute);
  const Ref<Explosion> bang = shells->Add<Explosion>();
  bang->m_ParticleSystemRoot = shells->Add<ParticleSystem>();  // only groups the fireworks
  bang->m_Lifetime = 6;                                        // s
  bang->m_RandomizeRotation = false;
  bang->m_AudioEvent = "trackEvent/Fireworks";
  bang->m_AudioSource = SceneObject::Create("bang", shells);
  // Moves the sound from the fireworks (at the origin) towards the player, so that engines don't drown it out.
  bang->m_AudioSource->Transform()->SetLocalPosition({0, 20, -.7f * distance});
  return bang;
}

// Adds four fireworks, on both sides of the road in turn. number: of the salute, from 0 on; selects sides, heights and colours
static void AddFireworksOf(SceneObject& bang, int number) {
  static constexpr uint32_t colors[] = {0xFF5A30, 0x40A0FF, 0xFFC828, 0x50F080, 0xFF50B0, 0xC080FF};
  static constexpr float heights[] = {42, 53, 64};                        // m
  static constexpr float distances[] = {-30, 24, -30 * 1.3f, 24 * 1.3f};  // m to the right; the second pair is further out
  constexpr float spacing = 26;                                           // m along the road
  constexpr float interval = .35f;                                        // s
  const float mirror = number % 2 ? 1.f : -1.f;                           // every other salute is mirrored
  for (int i = 0; i < 4; ++i) {
    const Vector3 position(mirror * distances[i], heights[(i + number) % 3], spacing * float(i));
    const uint32_t color = colors[size_t(number * 2 + i) % std::size(colors)];
    AddFirework(bang, position, color, interval * float(i));
  }
}

static Ref<TriggerAheadOfPlayer> AddSalute(SceneObject& parent, int number) {
  const Ref<TriggerAheadOfPlayer> salute = SceneObject::Create("salute", &parent)->Add<TriggerAheadOfPlayer>();
  salute->m_LeadDistance = number == 0 ? 100 : 200;  // m; the first salute is nearer, since the player is still slow
  const Ref<SceneObject> bang = AddBang(*salute->object, salute->m_LeadDistance)->object;
  AddFireworksOf(*bang, number);

  const Ref<TriggerSceneObjectActivation> lighter = salute->object->Add<TriggerSceneObjectActivation>();
  lighter->m_Items = {{bang}};
  salute->m_Triggerables = {lighter};
  return salute;
}

// ---- times
//
// In versus races, salutes go off at fixed times: a LevelTimeline raises the event "salute" at each of these times, and each event
// sets off the next salute. In other races, one salute goes off after the start, and one before the finish.

static const ResourceMaker events("Track/SaluteEvents", [](const std::string&) {
  Owned<LevelTimelineGroup> group(new LevelTimelineGroup);
  group->CreateId("salute");
  return group;
});

static LevelTimelineSignal SaluteSignal() {
  const Ref<LevelTimelineGroup> group = Resources::Load<LevelTimelineGroup>("Track/SaluteEvents");
  return {group, group->Ids().front().get()};
}

static Ref<LevelTimeline> AddTimeline(SceneObject& parent, const std::vector<float>& times) {
  const Ref<SceneObject> holder = SceneObject::Create("timeline", &parent);
  const Ref<TimelineDirector> director = holder->Add<TimelineDirector>();
  auto timeline = std::make_shared<engine::Timeline>();
  auto triggers = std::make_shared<KovraEngine::Timeline::LevelTriggerTrack>("Events");
  for (float time : times) triggers->Add(time, {SaluteSignal().id});
  timeline->tracks = {triggers};
  director->SetTimeline(timeline);
  return holder->Add<LevelTimeline>();
}

static void AddTimedSalute(SceneObject& parent, int number) {
  const Ref<TriggerAheadOfPlayer> salute = AddSalute(parent, number);
  const Ref<LevelTimeTriggerer> atTime = salute->object->Add<LevelTimeTriggerer>();
  atTime->signal = SaluteSignal();
  atTime->m_Triggerables = {salute};
}

static void AddFinishSalute(SceneObject& parent, int number) {
  using enum ContextualTrackObject::GameMode;
  constexpr float beforeFinish = 330;  // m
  const Ref<SceneObject> holder = SceneObject::Create("before the finish", &parent);
  // Most of these races end before the finish line, or have none.
  holder->Add<ContextualTrackObject>()->disableInModes = int(Takedown) | int(Survival) | int(TutorialRace) | int(Endless);
  const Ref<DistanceTriggerer> trigger = holder->Add<DistanceTriggerer>();
  trigger->m_Distance = -beforeFinish;
  trigger->m_Triggerables = {AddSalute(*holder, number)};
}

void AddSalutes(SceneObject& level) {
  const std::vector<float> times{1.5f, 14, 27, 40, 53};  // s
  const Ref<SceneObject> holder = SceneObject::Create("salutes", &level);
  level.Get<LevelController>()->levelTimeline = AddTimeline(*holder, times);
  const int count = int(times.size());
  for (int number = 0; number < count; ++number) AddTimedSalute(*holder, number);
  AddFinishSalute(*holder, /*number=*/count);
}

void AddStartSalute(SceneObject& startPiece) {
  constexpr float aheadOfGrid = 125;  // z
  const Ref<SceneObject> gate = AddTriggerAcross(startPiece, "salute gate", {0, 0, aheadOfGrid}, /*length=*/5)->object;
  const Ref<GenericEventNode> node = AddPlayerEvent(*gate);
  // Disables this salute in versus races: there, the node waits for a signal instead of the player, and the salutes of
  // AddSalutes use up all signals.
  node->timeTrigger = SaluteSignal();
  node->triggerableTarget = AddSalute(*gate, /*number=*/0);
}

}  // namespace content
