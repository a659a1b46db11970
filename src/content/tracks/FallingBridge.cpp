// A footbridge over the road. It is blown up before the player arrives: one half stays up, the other half swings down beside the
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
// Lengths are in m, from the road's middle below the bridge: x to the right, y up, z along the road. The animation
// assets/animators/bridgeCollapse.json moves both halves of the bridge, "standing" and "falling".
class FallingBridge : Dressing {
 public:
  using Dressing::Dressing;
  Owned<SceneObject> Make();

 private:
  static constexpr float deckHeight = 11;
  static constexpr float towerDistance = 13;  // from the road's middle to each tower
  static constexpr float breakX = 2;          // where the bridge breaks

  Ref<SceneObject> AddHalf(SceneObject& scene, const char* name, float side);  // side: -1 left, 1 right
  void AddTowers(SceneObject& scene);
  void AddLooseThings(SceneObject& scene, Ref<Transform> fallingHalf);
  Ref<SetPieceAnimation> AddCollapse(SceneObject& scene);
  void AddDust(SceneObject& scene);
};
}  // namespace

// Adds one half of the bridge. Its origin is its end at the tower, about which it turns.
Ref<SceneObject> FallingBridge::AddHalf(SceneObject& scene, const char* name, float side) {
  constexpr float girder = -.5f, railing = 1.2f;  // heights above the boards
  constexpr float postSpacing = 1.6f;
  const float length = towerDistance - breakX * side;
  const float inwards = -side;  // direction along x from the tower to the road's middle
  const Brush steel{0x4E7A6A}, boards{0x8A7A62}, rail{0xE2B23A};
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  builder.Box({inwards * length / 2, 0, 0}, {length, .3f, 2.6f}, boards);
  for (float z : {-1.3f, 1.3f}) {
    builder.Beam({0, girder, z}, {inwards * length, girder, z}, .2f, steel);
    builder.Beam({0, railing, z}, {inwards * length, railing, z}, .1f, rail);
    for (float x = 0; x < length; x += postSpacing) {
      const float nextX = std::min(x + postSpacing, length);
      builder.Beam({inwards * x, girder, z}, {inwards * x, railing, z}, .08f, steel);      // post
      builder.Beam({inwards * x, girder, z}, {inwards * nextX, railing, z}, .06f, steel);  // brace
    }
  }

  const Ref<MeshRenderer> half = AddPiece(scene, name, std::move(mesh));
  half->castsShadow = true;
  half->object->Transform()->SetLocalPosition({side * towerDistance, deckHeight, 0});
  return half->object;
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

// Adds a row of barrels and cartons on the falling half. They slide off, and land beside the road.
void FallingBridge::AddLooseThings(SceneObject& scene, Ref<Transform> fallingHalf) {
  struct LooseThing {
    const char* name;
    float z;
  };
  static constexpr LooseThing row[] = {{"redBarrel", -.4f}, {"carton", 0}, {"redBarrel", .4f}, {"carton", -.4f}, {"redBarrel", 0}};
  constexpr float first = -.6f, spacing = -.55f;  // x, from the tower towards the road's middle
  auto& links = scene.Add<KovraEngine::CinematicAssetLinker>()->instatiatorList;
  for (size_t i = 0; i < std::size(row); ++i) {
    auto& link = links.emplace_back();
    link.caTransform = fallingHalf;
    link.caTemplate = Resources::Load<SceneObject>(std::string("Track/Things/") + row[i].name)->Transform();
    link.localPositionOffset = {first + spacing * float(i), /*y=*/.3f, row[i].z};
  }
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
  charge->Transform()->SetLocalPosition({breakX + 1, deckHeight, 0});
  collapse->explosionTriggers.push_back({charge->Transform()});
  return collapse;
}

// Adds dust for the animation: where the bridge breaks, where its half hits the ground, and at the hinge.
void FallingBridge::AddDust(SceneObject& scene) {
  const Vector3 breakingPoint(breakX, deckHeight, 0), impact(towerDistance - 2, .5f, 0), hinge(towerDistance, deckHeight, 0);
  const Ref<BridgeCollapseAnimationEvents> events = scene.Add<BridgeCollapseAnimationEvents>();
  // The order has to match the numbers with which the animation calls SpawnDust.
  for (const Vector3& position : {breakingPoint, impact, hinge}) {
    // The dust isn't a child of `scene`: the set piece there would trigger all dust at once when the collapse begins.
    const Ref<TriggerParticles> dust = SceneObject::Create("dust", root.get())->Add<TriggerParticles>();
    dust->object->Transform()->SetPosition(scene.Transform()->TransformPoint(position));
    dust->object->Transform()->SetLocalScale(Vector3(3));
    dust->m_ParticleEvents = {{MakeEffect("rockDust", dust->object)}};
    events->m_DustEffects.push_back({dust});
  }
}

Owned<SceneObject> FallingBridge::Make() {
  constexpr float z = 130;     // just before the arch at 150 m that QuarryProps.cpp adds to some quarries
  constexpr float lead = 125;  // the bridge is blown up when the player is this many m away
  const Ref<SceneObject> scene = SceneObject::Create("scene", root.get());
  scene->Transform()->SetLocalPosition(piece.PositionAt(z, 0));
  scene->Transform()->SetLocalEulerAngles({0, piece.Yaw(z) * Rad2Deg, 0});

  AddHalf(*scene, "standing", -1);
  const Ref<SceneObject> fallingHalf = AddHalf(*scene, "falling", 1);
  AddLooseThings(*scene, fallingHalf->Transform());
  AddTowers(*scene);
  AddDust(*scene);
  const Ref<SetPieceAnimation> collapse = AddCollapse(*scene);
  AddEvent(z - lead)->targetID = collapse->triggerID;
  return std::move(root);
}

static const ResourceMaker bridges("Track/FallingBridge/*", MakerOf(&FallingBridge::Make));

}  // namespace content
