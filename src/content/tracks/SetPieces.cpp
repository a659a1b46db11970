// Great things that happen beside a road as the player comes by: they hurt nobody.
#include "content/cars/Models.h"
#include "content/effects/Effects.h"
#include "content/tracks/Dressing.h"
#include "engine/animation/Animator.h"
#include "engine/storage/Resources.h"
#include "race/setpieces/SetPieceAnimation.h"
#include "race/track/GenericEventNode.h"
#include "race/track/TriggerActions.h"

using KovraEngine::SetPieceAnimation;

namespace content {

namespace {
class BurstingTank : Dressing {
 public:
  BurstingTank(const DressingPath& path) : Dressing(path.piece, path.kind) {}
  Owned<SceneObject> Make();
};
}  // namespace

// A store of fuel goes up: its lid flies, and it burns on.
Owned<SceneObject> BurstingTank::Make() {
  constexpr float high = 8, radius = 4.2f;             // m
  const float z = 130, side = dice.Chance(.5f) ? 1.f : -1.f;
  Ref<SceneObject> scene = SceneObject::Create("scene", root.get());
  scene->Transform()->SetLocalPosition(piece.Place(z, side * 19));
  const Brush paint{0xD8D2C2}, rust{0xC4622D}, dark{0x2A2624};
  Owned<Mesh> wall(new Mesh), cover(new Mesh);
  MeshBuilder tank(*wall), lid(*cover);
  tank.Column({0, -1, 0}, radius, radius, high + 1, 20, paint, false);
  tank.Column({0, high * .6f, 0}, radius + .05f, radius + .05f, .9f, 20, rust, false);
  tank.Column({0, high - .4f, 0}, radius - .1f, radius - .1f, .05f, 20, dark);
  lid.Column(Vector3(0), radius + .1f, radius + .1f, .3f, 20, paint);
  lid.Column({0, .3f, 0}, radius, .4f, 1.1f, 20, rust);
  AddPiece(*scene, "tank", std::move(wall))->castsShadow = true;
  Ref<SceneObject> top = AddPiece(*scene, "lid", std::move(cover))->object;
  top->Transform()->SetLocalPosition({0, high, 0});

  Ref<SetPieceAnimation> burst = scene->Add<SetPieceAnimation>();
  burst->triggerID = "tankBurst";
  scene->Add<Animator>()->SetController("tankBurst");
  burst->animator = scene->Get<Animator>();
  burst->ShakeCameraOnTrigger = true, burst->CameraShakeAmplitudeBroad = 1.5f, burst->CameraShakeAmplitudeFine = 1;
  burst->audioTriggerEvent = "trackEvent/Explosion";
  burst->explosionTemplate = Resources::Load<Explosion>("Race/Explosion");
  for (auto [place, delay] : {std::pair(Vector3(0, high, 0), 0.f), {Vector3(1.5f, high + 3, -1), .3f}}) {
    Ref<SceneObject> origin = SceneObject::Create("origin", scene);
    origin->Transform()->SetLocalPosition(place);
    burst->explosionTriggers.push_back({origin->Transform(), delay});
  }
  Ref<ParticleSystem> fire = MakeEffect("truckFire", scene), smoke = MakeEffect("truckSmoke", scene);
  for (auto& flames : {fire, smoke}) {
    flames->object->Transform()->SetLocalPosition({0, high, 0});
    flames->object->Transform()->SetLocalEulerAngles({-90, 0, 0});
    flames->object->Transform()->SetLocalScale(Vector3(2.6f));
  }
  scene->Add<TriggerParticles>()->m_ParticleEvents = {{fire}, {smoke}};
  AddEvent(z - 95)->targetID = burst->triggerID;
  return std::move(root);
}

static const ResourceMaker tanks("Track/BurstingTank/*", [](const std::string& path) { return BurstingTank(ReadDressingPath(path)).Make(); });

}  // namespace content
