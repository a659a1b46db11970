// Fires beside a road, which flare up as the player passes. They do no damage.
#include <array>
#include "content/cars/ModelPieces.h"
#include "content/effects/Effects.h"
#include "content/tracks/Dressing.h"
#include "content/tracks/props/Props.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/setpieces/ExplosionSpawner.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TrackMarkers.h"
#include "game/race/track/TriggerActions.h"
#include "game/race/track/Triggers.h"

namespace content {

namespace {
class Fires : Dressing {
 public:
  using Dressing::Dressing;
  Owned<SceneObject> MakeRampFires();  // on the posts at the end of a ramp
  Owned<SceneObject> MakeGasBurst();   // a pipe that explodes ahead of the player, and keeps burning
  Owned<SceneObject> MakeInferno();    // bowls on both sides of the road

 private:
  // Adds an event that happens when the player is `lead` metres away from a place.
  Ref<GenericEventNode> AddEventBefore(float z, float lead) { return AddEvent(z - lead); }
};
}  // namespace

// Angles of an effect whose particles rise, in degrees. Without a rotation, effects emit particles forward.
static constexpr Vector3 upwards{-90, 0, 0};

// ---- ramps

Owned<SceneObject> Fires::MakeRampFires() {
  constexpr float height = 5.6f;                 // m from the road to the posts' tops, which is the same for all ramps
  constexpr float behindRamp = jumpRampEnd + 6;  // z where PositionAt measures heights from the road, not from the ramp
  const Ref<TriggerParticles> fires = SceneObject::Create("fires", root.get())->Add<TriggerParticles>();
  for (float d : RampPosts(piece.rampProfile, /*isNarrow=*/!piece.ramp.empty())) {
    const Ref<ParticleSystem> fire = MakeEffect("truckFire", fires->object);
    Vector3 position = piece.PositionAt(rampPostZ, d);
    position.y = piece.PositionAt(behindRamp, d, height).y;
    fire->object->Transform()->SetLocalPosition(position);
    fire->object->Transform()->SetLocalEulerAngles(upwards);
    fires->m_ParticleEvents.push_back({fire});
  }

  const Ref<GenericEventNode> event = AddEventBefore(rampPostZ, /*lead=*/75);
  event->triggerableTarget = fires;
  event->OnlyTriggerIfExceedingSpeedRatio = true;  // only for players who are fast enough to fly
  event->MinimumSpeedRatio = .6f;
  event->triggerOnce = false;  // the fires flare up again if the player has to repeat the jump
  event->audioEvent = "trackEvent/Flames";
  event->audioSource = fires->m_ParticleEvents.back().ParticleSystem->object;  // the sound comes from one of the fires only
  return std::move(root);
}

static const ResourceMaker rampFires("Track/RampFires/*", MakerOf(&Fires::MakeRampFires));

// ---- pipes

static Ref<Triggerable> AddPipeBlast(SceneObject& pipe) {
  const Ref<SceneObject> blast = SceneObject::Create("blast", &pipe);
  const Ref<ExplosionSpawner> explosion = blast->Add<ExplosionSpawner>();
  explosion->m_ExplosionTemplate = Resources::Load<Explosion>("Race/Explosion");
  explosion->m_TriggerOnEnable = true;
  explosion->m_Seed = 1;  // fixed, so that the explosion doesn't change the race's random numbers
  const Ref<TriggerSceneObjectActivation> trigger = pipe.Add<TriggerSceneObjectActivation>();
  trigger->m_Items = {{blast}};
  return trigger;
}

static Ref<Triggerable> AddBurningGas(SceneObject& pipe) {
  constexpr Vector3 towardsRoad{-60, 90, 0};  // degrees; the pipe is on the left of the road
  const Ref<TriggerParticles> trigger = pipe.Add<TriggerParticles>();
  for (const char* effect : {"truckFire", "truckSmoke"}) {
    const Ref<ParticleSystem> particles = MakeEffect(effect, &pipe);
    particles->object->Transform()->SetLocalEulerAngles(towardsRoad);
    particles->object->Transform()->SetLocalScale(Vector3(1.6f));
    trigger->m_ParticleEvents.push_back({particles});
  }
  return trigger;
}

Owned<SceneObject> Fires::MakeGasBurst() {
  const float z = dice.Between(100, 130);
  const Ref<SceneObject> pipe = SceneObject::Create("pipe", root.get());
  pipe->Transform()->SetLocalPosition(piece.PositionBeside(z, nearestPipe.x, nearestPipe.y + .2f));
  const Ref<Triggerable> blast = AddPipeBlast(*pipe), burningGas = AddBurningGas(*pipe);
  const Ref<TriggerRelay> both = pipe->Add<TriggerRelay>();
  both->m_Triggerables = {blast, burningGas};

  const Ref<GenericEventNode> event = AddEventBefore(z, /*lead=*/80);
  event->triggerableTarget = both;
  event->audioEvent = "trackEvent/Explosion";
  event->audioSource = pipe;
  return std::move(root);
}

static const ResourceMaker gasBursts("Track/GasBurst/*", MakerOf(&Fires::MakeGasBurst));

// ---- bowls of fire

static constexpr float bowlBottom = 1.2f, bowlDepth = .6f;  // m

static Owned<SceneObject> MakeFireBowl(const std::string&) {
  const Brush iron{0x2E2A2C}, red{0xB83A26};
  Owned<SceneObject> root = SceneObject::CreateTemplate("bowl");
  root->Add<GroundAlign>()->yPaddingOnGroundPin = 0;
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  constexpr float buried = 1;  // m of the foot below the ground
  builder.Column({0, -buried, 0}, .34f, .2f, buried + bowlBottom, 8, iron);
  builder.Column({0, bowlBottom, 0}, .25f, .85f, bowlDepth, 12, iron, Ends::Open);
  builder.Column({0, 1.74f, 0}, .86f, .86f, .1f, 12, red);  // the rim
  AddPiece(*root, "shape", std::move(mesh))->castsShadow = true;
  return root;
}

static const ResourceMaker fireBowl("Track/FireBowl", &MakeFireBowl);

using BowlPair = std::array<Ref<SceneObject>, 2>;

// Adds the flames of two bowls, which flare up some time after the trigger. delay: s
static Ref<Triggerable> AddFlames(SceneObject& parent, const BowlPair& bowls, float delay) {
  const Ref<TriggerDelay> trigger = SceneObject::Create("pair", &parent)->Add<TriggerDelay>();
  const Ref<TriggerParticles> flames = trigger->object->Add<TriggerParticles>();
  trigger->m_Delay = delay;
  trigger->m_Triggerables = {flames};
  for (const Ref<SceneObject>& bowl : bowls)
    for (const char* effect : {"bowlFire", "bowlFlare"}) {
      const Ref<ParticleSystem> fire = MakeEffect(effect, trigger->object);
      fire->object->Transform()->SetLocalPosition(bowl->Transform()->Position() + Vector3(0, bowlBottom + bowlDepth, 0));
      fire->object->Transform()->SetLocalEulerAngles(upwards);
      const bool isSteady = fire->settings.loops;  // burns all the time
      flames->m_ParticleEvents.push_back({.ParticleSystem = fire, .PlayOnCreation = isSteady});
    }
  return trigger;
}

Owned<SceneObject> Fires::MakeInferno() {
  constexpr int pairCount = 5;
  constexpr float first = 60;           // z of the first pair
  constexpr float spacing = 24;         // m between pairs
  constexpr float roadDistance = 9.7f;  // m from the road's middle
  constexpr float interval = .28f;      // s between the flares of two pairs, as in their sound; see TrackSounds.cpp
  const Ref<NodeTriggerer> inferno = SceneObject::Create("fires", root.get())->Add<NodeTriggerer>();
  inferno->m_NodeId = "inferno";

  std::vector<BowlPair> pairs;
  for (int i = 0; i < pairCount; ++i) {
    const float z = first + spacing * float(i);
    pairs.push_back({Put("Track/FireBowl", {.z = z, .d = -roadDistance}), Put("Track/FireBowl", {.z = z, .d = roadDistance})});
  }
  AlignToGround();  // moves the bowls, so the flames are added afterwards
  for (int i = 0; i < pairCount; ++i)
    inferno->m_Triggerables.push_back(AddFlames(*inferno->object, pairs[size_t(i)], /*delay=*/interval * float(i)));

  const Ref<GenericEventNode> event = AddEventBefore(first, /*lead=*/45);
  event->targetID = inferno->m_NodeId;
  event->audioEvent = "trackEvent/FireBowls";
  event->audioSource = pairs[pairCount / 2].back();  // the sound comes from the middle of the fires
  root->Add<MeshCombineParent>();
  MergeMarkedMeshes();
  return std::move(root);
}

static const ResourceMaker infernos("Track/Inferno/*", MakerOf(&Fires::MakeInferno));

}  // namespace content
