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
  Owned<SceneObject> MakeRampFires();
  Owned<SceneObject> MakeGasBurst();
  Owned<SceneObject> MakeInferno();

 private:
  // Adds an event that happens when the player is `lead` metres away from a place.
  Ref<GenericEventNode> AddEventBefore(float z, float lead) { return AddEvent(z - lead); }
};
}  // namespace

// ---- ramps and pipes

// Creates fires on the posts at the end of a ramp. They flare up if the player is fast enough to fly.
Owned<SceneObject> Fires::MakeRampFires() {
  constexpr float height = 5.6f;                 // m from the road to the bowls
  constexpr float behindRamp = jumpRampEnd + 6;  // z
  const Ref<TriggerParticles> fires = SceneObject::Create("fires", root.get())->Add<TriggerParticles>();
  for (float d : RampPosts(piece.rampProfile, /*isNarrow=*/!piece.ramp.empty())) {
    const Ref<ParticleSystem> fire = MakeEffect("truckFire", fires->object);
    // PositionAt adds the ramp's height on the ramp, but not behind it. Bowls have the same height above the road on all ramps.
    Vector3 position = piece.PositionAt(rampPostZ, d);
    position.y = piece.PositionAt(behindRamp, d, height).y;
    fire->object->Transform()->SetLocalPosition(position);
    fire->object->Transform()->SetLocalEulerAngles({-90, 0, 0});
    fires->m_ParticleEvents.push_back({fire});
  }
  const Ref<GenericEventNode> event = AddEventBefore(rampPostZ, /*lead=*/75);
  event->audioEvent = "trackEvent/Flames";
  event->audioSource = fires->m_ParticleEvents.back().ParticleSystem->object;  // the sound comes from one of the fires only
  event->triggerableTarget = fires;
  event->OnlyTriggerIfExceedingSpeedRatio = true;
  event->MinimumSpeedRatio = .6f;
  event->triggerOnce = false;  // the fires flare up again for a player who has to jump again
  return std::move(root);
}

static const ResourceMaker rampFires("Track/RampFires/*", MakerOf(&Fires::MakeRampFires));

// Makes a pipe beside the road explode ahead of the player. The pipe then keeps burning.
Owned<SceneObject> Fires::MakeGasBurst() {
  const float z = dice.Between(100, 130);
  const Vector3 position = piece.PositionBeside(z, nearestPipe.x, nearestPipe.y + .2f);
  const Ref<SceneObject> pipe = SceneObject::Create("pipe", root.get()), blast = SceneObject::Create("blast", pipe);
  pipe->Transform()->SetLocalPosition(position);
  const Ref<ExplosionSpawner> explosion = blast->Add<ExplosionSpawner>();
  explosion->m_ExplosionTemplate = Resources::Load<Explosion>("Race/Explosion");
  explosion->m_TriggerOnEnable = true;
  explosion->m_Seed = 1;  // fixed, so that the explosion doesn't change the race's random numbers
  const Ref<ParticleSystem> fire = MakeEffect("truckFire", pipe), smoke = MakeEffect("truckSmoke", pipe);
  for (const Ref<ParticleSystem>& flames : {fire, smoke}) {
    flames->object->Transform()->SetLocalEulerAngles({-60, 90, 0});  // towards the road
    flames->object->Transform()->SetLocalScale(Vector3(1.6f));
  }
  const Ref<TriggerSceneObjectActivation> startBlast = pipe->Add<TriggerSceneObjectActivation>();
  startBlast->m_Items = {{blast}};
  const Ref<TriggerParticles> startFire = pipe->Add<TriggerParticles>();
  startFire->m_ParticleEvents = {{fire}, {smoke}};
  const Ref<TriggerRelay> relay = pipe->Add<TriggerRelay>();
  relay->m_Triggerables = {startBlast, startFire};
  const Ref<GenericEventNode> event = AddEventBefore(z, /*lead=*/80);
  event->triggerableTarget = relay;
  event->audioEvent = "trackEvent/Explosion";
  event->audioSource = pipe;
  return std::move(root);
}

static const ResourceMaker gasBursts("Track/GasBurst/*", MakerOf(&Fires::MakeGasBurst));

// ---- bowls of fire

static constexpr float bowlHeight = 2.2f;  // m
static Owned<SceneObject> MakeFireBowl(const std::string&) {
  const Brush iron{0x2E2A2C}, rim{0xB83A26};
  Owned<SceneObject> root = SceneObject::CreateTemplate("bowl");
  root->Add<GroundAlign>()->yPaddingOnGroundPin = 0;
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  constexpr float buried = 1;  // m of the foot below the ground
  builder.Column({0, -buried, 0}, .34f, .2f, bowlHeight, 8, iron);
  builder.Column({0, bowlHeight - buried, 0}, .25f, .85f, .6f, 12, iron, Ends::Open);
  builder.Column({0, bowlHeight - .46f, 0}, .86f, .86f, .1f, 12, rim);
  AddPiece(*root, "shape", std::move(mesh))->castsShadow = true;
  return root;
}

static const ResourceMaker fireBowl("Track/FireBowl", &MakeFireBowl);

// Creates bowls of fire on both sides, which flare up in pairs as the player passes.
Owned<SceneObject> Fires::MakeInferno() {
  constexpr float first = 60, spacing = 24, offset = 9.7f;  // m
  constexpr int pairCount = 5;
  const Ref<NodeTriggerer> inferno = SceneObject::Create("fires", root.get())->Add<NodeTriggerer>();
  inferno->m_NodeId = "inferno";
  std::vector<std::array<Ref<SceneObject>, 2>> pairs;
  for (int i = 0; i < pairCount; ++i) {
    const float z = first + spacing * float(i);
    const Ref<SceneObject> left = Put("Track/FireBowl", {.z = z, .d = -offset});
    const Ref<SceneObject> right = Put("Track/FireBowl", {.z = z, .d = offset});
    pairs.push_back({left, right});
  }
  AlignToGround();
  for (size_t i = 0; i < pairs.size(); ++i) {
    const Ref<TriggerDelay> pair = SceneObject::Create("pair", inferno->object)->Add<TriggerDelay>();
    pair->m_Delay = .28f * float(i);
    const Ref<TriggerParticles> fires = pair->object->Add<TriggerParticles>();
    for (const Ref<SceneObject>& bowl : pairs[i])
      for (const char* flames : {"bowlFire", "bowlFlare"}) {
        const Ref<ParticleSystem> fire = MakeEffect(flames, pair->object);
        fire->object->Transform()->SetLocalPosition(bowl->Transform()->Position() + Vector3(0, bowlHeight - .4f, 0));
        fire->object->Transform()->SetLocalEulerAngles({-90, 0, 0});
        fires->m_ParticleEvents.push_back({fire, /*PlayOnCreation=*/fire->settings.loops});  // the steady fire burns all the time
      }
    pair->m_Triggerables = {fires};
    inferno->m_Triggerables.push_back(pair);
  }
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
