// A footbridge over the road that is blown up before the player arrives: one half stays up, the other one swings down beside the
// road.
#include "content/cars/Models.h"
#include "content/effects/Effects.h"
#include "content/tracks/Dressing.h"
#include "engine/animation/Animator.h"
#include "engine/storage/Resources.h"
#include "game/race/cinematics/CinematicAssetLinker.h"
#include "game/race/cinematics/EffectTriggers.h"
#include "game/race/setpieces/SetPieceAnimation.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TriggerActions.h"

using KovraEngine::SetPieceAnimation, KovraEngine::Cinematics::BridgeCollapse::BridgeCollapseAnimationEvents;

namespace content {

namespace {
class FallingBridge : Dressing {
 public:
  using Dressing::Dressing;
  Owned<SceneObject> Make();

 private:
  // m: height of the deck; distance of the towers, and of the joint at which it breaks, from the middle
  static constexpr float deckHeight = 11, towerDistance = 13, joint = 2;
  Ref<SceneObject> AddHalf(SceneObject& scene, const char* name, float side);
  Ref<TriggerParticles> AddDust(SceneObject& scene, Vector3 position);
};
}  // namespace

// The half's origin is its end at the tower, about which it turns.
Ref<SceneObject> FallingBridge::AddHalf(SceneObject& scene, const char* name, float side) {
  const float length = towerDistance - joint * side;
  const Brush steel{0x4E7A6A}, boards{0x8A7A62}, rail{0xE2B23A};
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  builder.Box({-side * length / 2, 0, 0}, {length, .3f, 2.6f}, boards);
  for (float z : {-1.3f, 1.3f}) {
    builder.Beam({0, -.5f, z}, {-side * length, -.5f, z}, .2f, steel);
    builder.Beam({0, 1.2f, z}, {-side * length, 1.2f, z}, .1f, rail);
    for (float x = 0; x < length; x += 1.6f) {
      builder.Beam({-side * x, -.5f, z}, {-side * x, 1.2f, z}, .08f, steel);
      builder.Beam({-side * x, -.5f, z}, {-side * std::min(x + 1.6f, length), 1.2f, z}, .06f, steel);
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

Owned<SceneObject> FallingBridge::Make() {
  const float z = 150;
  const Ref<SceneObject> scene = SceneObject::Create("scene", root.get());
  scene->Transform()->SetLocalPosition(piece.PositionAt(z, 0));
  scene->Transform()->SetLocalEulerAngles({0, piece.Yaw(z) * Rad2Deg, 0});
  AddHalf(*scene, "standing", -1);
  const Ref<Transform> falling = AddHalf(*scene, "falling", 1)->Transform();
  // Loose things on the bridge, which fall beside the road.
  std::vector<KovraEngine::CinematicAssetLinker::CALink>& drops = scene->Add<KovraEngine::CinematicAssetLinker>()->instatiatorList;
  for (int i = 0; i < 5; ++i) {
    drops.emplace_back();
    drops.back().caTransform = falling;
    drops.back().caTemplate = Resources::Load<SceneObject>(i % 2 ? "Track/Things/carton" : "Track/Things/redBarrel")->Transform();
    drops.back().localPositionOffset = {-.6f - .55f * float(i), .3f, .4f * float(i % 3 - 1)};
  }
  Owned<Mesh> towers(new Mesh);
  MeshBuilder builder(*towers);
  for (float side : {-1.f, 1.f}) {
    for (float dz : {-1.2f, 1.2f})
      builder.Beam({side * (towerDistance + .4f), -8, dz}, {side * (towerDistance + .4f), deckHeight + 1.5f, dz}, .45f, {0x7C7F84});
    builder.Box({side * (towerDistance + .4f), deckHeight - .4f, 0}, {1.2f, .6f, 3.2f}, {0x7C7F84});
  }
  AddPiece(*scene, "towers", std::move(towers))->castsShadow = true;

  const Ref<BridgeCollapseAnimationEvents> dust = scene->Add<BridgeCollapseAnimationEvents>();
  for (const Vector3& position :
      {Vector3(joint, deckHeight, 0), Vector3(towerDistance - 2, .5f, 0), Vector3(towerDistance, deckHeight, 0)}) {
    dust->m_DustEffects.emplace_back();
    dust->m_DustEffects.back().Triggerable = AddDust(*scene, position);
  }
  const Ref<SetPieceAnimation> collapse = scene->Add<SetPieceAnimation>();
  collapse->triggerID = "bridgeCollapse";
  collapse->animator = scene->Add<Animator>();
  collapse->animator->SetController("bridgeCollapse");
  collapse->ShakeCameraOnTrigger = true;
  collapse->CameraShakeAmplitudeBroad = 1;
  collapse->CameraShakeAmplitudeFine = .8f;
  collapse->audioTriggerEvent = "trackEvent/Explosion";
  collapse->explosionTemplate = Resources::Load<Explosion>("Race/Explosion");
  const Ref<SceneObject> charge = SceneObject::Create("charge", scene);
  charge->Transform()->SetLocalPosition({joint + 1, deckHeight, 0});
  collapse->explosionTriggers.push_back({charge->Transform()});
  AddEvent(z - 125)->targetID = collapse->triggerID;
  return std::move(root);
}

static const ResourceMaker bridges("Track/FallingBridge/*", MakerOf(&FallingBridge::Make));

}  // namespace content
