#include "content/tracks/Salutes.h"
#include "engine/animation/Timeline.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/boot/QualityEnabled.h"
#include "game/race/cinematics/GameTimeline.h"
#include "game/race/effects/Explosion.h"
#include "game/race/track/ContextualTrackObject.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TriggerActions.h"
#include "game/race/track/Triggers.h"

using KovraEngine::ContextualTrackObject;

namespace content {

// ---- fireworks
//
// Their layers depend on a colour, unlike the named effects of content/effects.

static ParticleSettings Sparks(uint32_t color) {
  return {.look = ParticleLook::Spark,
      .bursts = {{0, 220, 220}},
      .life = {1.3f, 2.4f},
      .size = {1.1f, 2},
      .speed = {24, 60},
      .spread = 180,
      .gravity = 8,
      .drag = 1.5f,
      .stretch = .16f,
      .shine = 9,
      .soft = 0,
      .alphas = {{0, 1}, {.6f, .9f}, {1, 0}},
      .tints = {{0, 0xFFF6E0}, {.15f, color}, {1, color}}};
}

static ParticleSettings ColoredSmoke(uint32_t color) {
  return {.look = ParticleLook::Puff,
      .bursts = {{0, 26, 26}},
      .life = {1.6f, 3},
      .size = {5, 10},
      .speed = {8, 26},
      .spread = 180,
      .gravity = 1,
      .drag = 2.6f,
      .swirl = .5f,
      .spin = 40,
      .soft = 0,
      .sizes = {{0, .3f}, {.2f, 1}, {1, 1.7f}},
      .alphas = {{0, .9f}, {.5f, .7f}, {1, 0}},
      .tints = {{0, color}}};
}

static ParticleSettings Flash(uint32_t color) {
  return {.look = ParticleLook::Glow,
      .bursts = {{0, 1, 1}},
      .life = {.3f, .3f},
      .size = {70, 70},
      .shine = 5,
      .soft = 0,
      .sizes = {{0, .4f}, {1, 1}},
      .tints = {{0, color}}};
}

void AddFirework(SceneObject& salute, Vector3 position, uint32_t color, float delay) {
  const Ref<SceneObject> shell = SceneObject::Create("shell", &salute);
  shell->Transform()->SetLocalPosition(position);
  const auto add = [&](ParticleSettings settings) {
    const Ref<ParticleSystem> system = SceneObject::Create("layer", shell)->Add<ParticleSystem>();
    settings.delay = delay;
    system->settings = std::move(settings);
    return system;
  };
  add(Sparks(color));
  // The smoke is expensive to draw, since it covers many pixels. So it is left out at low quality.
  add(ColoredSmoke(color))->object->Add<Kovra::QualityEnabled>()->SetMinQuality(Kovra::QualityEnabled::Quality::Medium);
  add(Flash(color));
}

// The first salute is nearer than the others, since the player is still slow.
static constexpr float firstDistance = 100, usualDistance = 200;  // m

// Adds a salute that goes off `distance` metres ahead of the player. number: 0 for the first one; selects sides, heights, colours
static Ref<TriggerAheadOfPlayer> AddSalute(SceneObject& parent, int number, float distance = usualDistance) {
  static constexpr uint32_t colors[] = {0xFF5A30, 0x40A0FF, 0xFFC828, 0x50F080, 0xFF50B0, 0xC080FF};
  const Ref<TriggerAheadOfPlayer> salute = SceneObject::Create("salute", &parent)->Add<TriggerAheadOfPlayer>();
  salute->m_LeadDistance = distance;

  // An explosion, which plays the sound and starts the fireworks below it.
  const Ref<SceneObject> shells = SceneObject::Create("shells", salute->object);
  const Ref<Explosion> bang = shells->Add<Explosion>();
  bang->m_ParticleSystemRoot = shells->Add<ParticleSystem>();  // only groups the shells
  bang->m_Lifetime = 6;
  bang->m_RandomizeRotation = false;
  bang->m_AudioEvent = "trackEvent/Fireworks";
  bang->m_AudioSource = SceneObject::Create("bang", shells);
  // The sound comes from a third of the way to the fireworks, whose place is the origin. Engines would otherwise drown it out.
  bang->m_AudioSource->Transform()->SetLocalPosition({0, 20, -.7f * distance});
  const Ref<TriggerSceneObjectActivation> lighter = salute->object->Add<TriggerSceneObjectActivation>();
  lighter->m_Items = {{shells}};
  salute->m_Triggerables = {lighter};

  // Two pairs of fireworks, on both sides of the road in turn. Their places are irregular, and the second pair is further out.
  const float mirror = number % 2 ? 1.f : -1.f;  // every other salute is mirrored
  for (int i = 0; i < 4; ++i) {
    const float nearX = i % 2 ? 24 : -30, pairFactor = 1 + .3f * float(i / 2);
    const float x = mirror * nearX * pairFactor, height = 42 + 11 * float((i + number) % 3), z = 26 * float(i);  // m
    const uint32_t color = colors[size_t(number * 2 + i) % std::size(colors)];
    AddFirework(*shells, {x, height, z}, color, /*delay=*/.35f * float(i));
  }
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

void AddSalutes(SceneObject& level) {
  using enum ContextualTrackObject::GameMode;
  const std::vector<float> times{1.5f, 14, 27, 40, 53};  // s
  constexpr float beforeFinish = 330;                    // m
  const Ref<SceneObject> holder = SceneObject::Create("salutes", &level);
  level.Get<LevelController>()->levelTimeline = AddTimeline(*holder, times);
  for (int number = 0; number < int(times.size()); ++number) {
    const Ref<TriggerAheadOfPlayer> salute = AddSalute(*holder, number, number == 0 ? firstDistance : usualDistance);
    const Ref<LevelTimeTriggerer> atTime = salute->object->Add<LevelTimeTriggerer>();
    atTime->signal = SaluteSignal();
    atTime->m_Triggerables = {salute};
  }
  const Ref<SceneObject> last = SceneObject::Create("before the finish", holder);
  // Most of these races end before the finish line, or have none.
  last->Add<ContextualTrackObject>()->disableInModes = int(Takedown) | int(Survival) | int(TutorialRace) | int(Endless);
  const Ref<DistanceTriggerer> trigger = last->Add<DistanceTriggerer>();
  trigger->m_Distance = -beforeFinish;
  trigger->m_Triggerables = {AddSalute(*last, /*number=*/int(times.size()))};
}

void AddStartSalute(SceneObject& startPiece) {
  constexpr float aheadOfGrid = 125;  // z
  const Ref<SceneObject> gate = AddTriggerAcross(startPiece, "salute gate", {0, 0, aheadOfGrid}, /*length=*/5)->object;
  const Ref<GenericEventNode> node = AddPlayerEvent(*gate);
  node->timeTrigger = SaluteSignal();  // disables the node in versus races, where the salutes of AddSalutes use up all signals
  node->triggerableTarget = AddSalute(*gate, /*number=*/0, firstDistance);
}

}  // namespace content
