// A footbridge over the road that is blown up before the player arrives: one half stays up, the other one swings down beside the
// road.
#include "content/cars/ModelPieces.h"
#include "content/effects/Effects.h"
#include "content/tracks/Dressing.h"
#include "engine/animation/Animator.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/cinematics/CinematicAssetLinker.h"
#include "game/race/cinematics/EffectTriggers.h"
#include "game/race/setpieces/SetPieceAnimation.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TriggerActions.h"
#include "game/race/track/Triggers.h"

using KovraEngine::SetPieceAnimation, KovraEngine::Cinematics::BridgeCollapse::BridgeCollapseAnimationEvents;

namespace content {

namespace {
class FallingBridge : Dressing {
 public:
  using Dressing::Dressing;
  Owned<SceneObject> Make();

 private:
  static constexpr float deckHeight = 11;     // m
  static constexpr float towerDistance = 13;  // m from the road's middle
  static constexpr float joint = 2;           // where the bridge breaks: m to the right of the road's middle
  Ref<SceneObject> AddHalf(SceneObject& scene, const char* name, float side);  // the left one is longer
  void AddLooseThings(SceneObject& scene, Ref<Transform> fallingHalf);
  void AddTowers(SceneObject& scene);
  Ref<SetPieceAnimation> AddCollapse(SceneObject& scene);
  Ref<TriggerParticles> AddDust(SceneObject& scene, Vector3 position);
};
}  // namespace

// Adds one half of the bridge. Its origin is its end at the tower, about which it turns.
Ref<SceneObject> FallingBridge::AddHalf(SceneObject& scene, const char* name, float side) {
  constexpr float postSpacing = 1.6f, girder = -.5f, railing = 1.2f;  // m; girder, railing: heights above the boards
  const float length = towerDistance - joint * side;
  const float inwards = -side;  // direction along x from the tower to the road's middle
  const Brush steel{0x4E7A6A}, boards{0x8A7A62}, rail{0xE2B23A};
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  builder.Box({inwards * length / 2, 0, 0}, {length, .3f, 2.6f}, boards);
  for (float z : {-1.3f, 1.3f}) {
    builder.Beam({0, girder, z}, {inwards * length, girder, z}, .2f, steel);
    builder.Beam({0, railing, z}, {inwards * length, railing, z}, .1f, rail);
    for (float x = 0; x < length; x += postSpacing) {
      builder.Beam({inwards * x, girder, z}, {inwards * x, railing, z}, .08f, steel);
      builder.Beam({inwards * x, girder, z}, {inwards * std::min(x + postSpacing, length), railing, z}, .06f, steel);
    }
  }
  const Ref<SceneObject> half = AddPiece(scene, name, std::move(mesh))->object;
  half->Get<MeshRenderer>()->castsShadow = true;
  half->Transform()->SetLocalPosition({side * towerDistance, deckHeight, 0});
  return half;
}

Ref<TriggerParticles> FallingBridge::AddDust(SceneObject& scene, Vector3 position) {
  const Ref<TriggerParticles> dust = SceneObject::Create("dust", &scene)->Add<TriggerParticles>();
  dust->object->Transform()->SetLocalPosition(position);
  dust->object->Transform()->SetLocalScale(Vector3(3));
  dust->m_ParticleEvents = {{MakeEffect("rockDust", dust->object)}};
  return dust;
}

// Adds barrels and cartons on the falling half. They slide off, and land beside the road.
void FallingBridge::AddLooseThings(SceneObject& scene, Ref<Transform> fallingHalf) {
  auto& links = scene.Add<KovraEngine::CinematicAssetLinker>()->instatiatorList;
  for (int i = 0; i < 5; ++i) {
    auto& link = links.emplace_back();
    link.caTransform = fallingHalf;
    link.caTemplate = Resources::Load<SceneObject>(i % 2 ? "Track/Things/carton" : "Track/Things/redBarrel")->Transform();
    link.localPositionOffset = {-.6f - .55f * float(i), .3f, .4f * float(i % 3 - 1)};
  }
}

void FallingBridge::AddTowers(SceneObject& scene) {
  const Brush steel{0x7C7F84};
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  for (float side : {-1.f, 1.f}) {
    const float x = side * (towerDistance + .4f);
    for (float z : {-1.2f, 1.2f}) builder.Beam({x, -8, z}, {x, deckHeight + 1.5f, z}, .45f, steel);
    builder.Box({x, deckHeight - .4f, 0}, {1.2f, .6f, 3.2f}, steel);
  }
  AddPiece(scene, "towers", std::move(mesh))->castsShadow = true;
}

Ref<SetPieceAnimation> FallingBridge::AddCollapse(SceneObject& scene) {
  const Ref<SetPieceAnimation> collapse = scene.Add<SetPieceAnimation>();
  collapse->triggerID = "bridgeCollapse";
  collapse->animator = scene.Add<Animator>();
  collapse->animator->SetController("bridgeCollapse");
  collapse->ShakeCameraOnTrigger = true;
  collapse->CameraShakeAmplitudeBroad = 1;
  collapse->CameraShakeAmplitudeFine = .8f;
  collapse->audioTriggerEvent = "trackEvent/Explosion";
  collapse->explosionTemplate = Resources::Load<Explosion>("Race/Explosion");
  const Ref<SceneObject> charge = SceneObject::Create("charge", &scene);
  charge->Transform()->SetLocalPosition({joint + 1, deckHeight, 0});
  collapse->explosionTriggers.push_back({charge->Transform()});
  return collapse;
}

Owned<SceneObject> FallingBridge::Make() {
  constexpr float z = 130;     // just before the arch at 150 m that QuarryProps.cpp adds to some quarries
  constexpr float lead = 125;  // the bridge is blown up when the player is this many m away
  const Ref<SceneObject> scene = SceneObject::Create("scene", root.get());
  scene->Transform()->SetLocalPosition(piece.PositionAt(z, 0));
  scene->Transform()->SetLocalEulerAngles({0, piece.Yaw(z) * Rad2Deg, 0});
  AddHalf(*scene, "standing", -1);
  AddLooseThings(*scene, AddHalf(*scene, "falling", 1)->Transform());
  AddTowers(*scene);
  const Ref<BridgeCollapseAnimationEvents> dust = scene->Add<BridgeCollapseAnimationEvents>();
  const Vector3 breakingPoint(joint, deckHeight, 0), impact(towerDistance - 2, .5f, 0), hinge(towerDistance, deckHeight, 0);
  // The order has to match the numbers with which assets/animators/bridgeCollapse.json calls SpawnDust.
  for (const Vector3& position : {breakingPoint, impact, hinge}) {
    dust->m_DustEffects.emplace_back();
    dust->m_DustEffects.back().Triggerable = AddDust(*scene, position);
  }
  const Ref<SetPieceAnimation> collapse = AddCollapse(*scene);
  AddEvent(z - lead)->targetID = collapse->triggerID;
  return std::move(root);
}

static const ResourceMaker bridges("Track/FallingBridge/*", MakerOf(&FallingBridge::Make));

}  // namespace content
