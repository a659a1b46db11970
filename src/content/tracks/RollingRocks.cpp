// Rocks that roll down the slope, then along the road. Players can avoid them by changing lanes.
#include "content/cars/Models.h"
#include "content/effects/Effects.h"
#include "content/tracks/Dressing.h"
#include "core/Layers.h"
#include "core/splines/SplineTraveller.h"
#include "engine/animation/Animator.h"
#include "engine/physics/Collider.h"
#include "engine/storage/Resources.h"
#include "game/race/setpieces/Avalanche.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TriggerActions.h"

using namespace KovraEngine;

namespace content {

static constexpr float rockSize = 2;  // radius, m

static Owned<Mesh> MakeRockMesh(float radius, uint32_t seed) {
  const Brush stone{0xA08468, Surface::Strata};  // distinct from the slope, also in the shade
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder(*mesh, MeshBuilder::Kind::Moving).Rock({0, -radius, 0}, Vector3(2 * radius), seed, stone);
  BreakFacets(*mesh);
  return mesh;
}

// The rock as it rolls, which damages cars.
static Ref<SceneObject> AddSolidRock(AvalancheRock& rock, Ref<Norv::Splines::BezierSpline> path) {
  const Ref<SceneObject> solid = AddPiece(*rock.object, "solid", MakeRockMesh(rockSize, 5))->object;
  solid->Get<MeshRenderer>()->castsShadow = true;
  solid->layer = Layers::EngineTrigger;
  const Ref<engine::SphereCollider> collider = solid->Add<engine::SphereCollider>();
  collider->SetRadius(rockSize);
  collider->SetTrigger(true);
  const Ref<RockImpact> body = solid->Add<RockImpact>();
  body->m_Rock = &rock;
  body->m_Damage = 48;
  const Ref<Norv::Splines::SplineTraveller> traveller = solid->Add<Norv::Splines::SplineTraveller>();
  traveller->SetSpline(path);
  traveller->SetDuration(3);
  traveller->SetRotation({.Enabled = true, .Axis = {1, 0, 0}, .Revolutions = 6});
  return solid;
}

// The pieces into which the rock breaks, hidden at first.
static Ref<SceneObject> AddRubble(SceneObject& root) {
  const Ref<SceneObject> rubble = SceneObject::Create("rubble", &root);
  for (int i = 0; i < 6; ++i) {
    const Ref<SceneObject> chunk =
        AddPiece(*rubble, ("chunk" + std::to_string(i)).c_str(), MakeRockMesh(.45f + .08f * float(i % 3), uint32_t(20 + i)))
            ->object;
    chunk->Transform()->SetLocalPosition({.5f * float(i % 3 - 1), .3f * float(i % 2), .5f * float(i / 3)});
  }
  rubble->Add<Animator>()->SetController("rubble");
  const Ref<TriggerParticles> dust = rubble->Add<TriggerParticles>();
  dust->m_ParticleEvents = {{MakeEffect("rockDust", rubble)}};
  dust->m_TriggerOnEnable = true;
  rubble->SetActive(false);
  return rubble;
}

static Owned<SceneObject> MakeRock(const std::string&) {
  Owned<SceneObject> root = SceneObject::CreateTemplate("rock");
  const Ref<AvalancheRock> rock = root->Add<AvalancheRock>();
  rock->m_SolidRock = AddSolidRock(*rock, SceneObject::Create("way", root.get())->Add<Norv::Splines::BezierSpline>());
  rock->m_BrokenRock = AddRubble(*root);
  rock->m_BrokenRockAnimator = rock->m_BrokenRock->Get<Animator>();
  rock->m_CameraShake = ImpulseOf("rock");
  rock->m_Trail = MakeEffect("rollingSnow", root.get());
  return root;
}
static const ResourceMaker rock("Track/Rock", &MakeRock);

namespace {
class RollingRocks : Dressing {
 public:
  using Dressing::Dressing;
  Owned<SceneObject> Make();

 private:
  // lane: m to the right of the road's middle
  Ref<AvalancheRock> AddRock(SceneObject& parent, float z, float lane);
  Ref<SceneObject> AddWarning(SceneObject& parent, float z, float lane);
};
}  // namespace

Ref<AvalancheRock> RollingRocks::AddRock(SceneObject& parent, float z, float lane) {
  Ref<SceneObject> instance = Resources::Load<SceneObject>("Track/Rock")->Copy(&parent);
  std::vector<Vector3> keys{piece.PositionAt(z - 6, -29, 22), piece.PositionAt(z - 3, -17, 10.5f)};
  for (float progress : {0.f, .25f, .5f, .75f, 1.f}) keys.push_back(piece.PositionAt(z + progress * 22, lane, rockSize));
  Norv::Splines::BezierSpline& spline = *instance->Get<Norv::Splines::BezierSpline>(Scope::Descendants);
  spline.m_Points = {keys[0]};
  for (size_t i = 0; i + 1 < keys.size(); ++i) {  // each section starts and ends steeply, like a bounce
    const bool isOnSlope = i < 2;
    const Vector3 tangent = (keys[i + 1] - keys[i]) * .4f, hop{0, isOnSlope ? 3.f : .7f, 0};
    spline.m_Points.insert(spline.m_Points.end(), {keys[i] + tangent + hop, keys[i + 1] - tangent + hop, keys[i + 1]});
  }
  spline.m_Modes.assign(keys.size(), Norv::Splines::BezierControlPointMode::Free);
  const Ref<AvalancheRock> rolling = instance->Get<AvalancheRock>();
  rolling->m_Warning = AddWarning(*instance, z, lane);
  return rolling;
}

// Invisible screens that make AI drivers pass the rock: from the near edge of the road to the rock's other side, then along its
// path.
Ref<SceneObject> RollingRocks::AddWarning(SceneObject& parent, float z, float lane) {
  constexpr float startDistance = 45, endDistance = 22, edge = 8, room = 3.5f;  // m
  const float side = lane < 0 ? -1.f : 1.f, past = lane - side * room;
  Ref<SceneObject> warning = SceneObject::Create("warning", &parent);
  const Vector3 corners[] = {
      piece.PositionAt(z - startDistance, side * edge), piece.PositionAt(z, past), piece.PositionAt(z + endDistance, past)};
  for (int i : {0, 1}) {
    const Vector3 direction = corners[i + 1] - corners[i];
    Ref<SceneObject> screen = SceneObject::Create("screen", warning);
    screen->layer = Layers::EngineAIAvoid;
    screen->Transform()->SetLocalPosition((corners[i] + corners[i + 1]) / 2.f + Vector3Up);
    screen->Transform()->SetLocalRotation(LookRotation(direction));
    screen->Add<engine::BoxCollider>()->SetSize({.3f, 4, Magnitude(direction)});
  }
  warning->SetActive(false);
  return warning;
}

Owned<SceneObject> RollingRocks::Make() {
  Ref<Avalanche> avalanche = SceneObject::Create("avalanche", root.get())->Add<Avalanche>();
  Ref<AvalancheRockSequence> sequence = avalanche->object->Add<AvalancheRockSequence>();
  const float side = PickOuterSide(166);  // all rocks come down on this side; the other one is free
  for (float z : {150.f, 166.f, 182.f}) sequence->m_Rocks.push_back(AddRock(*avalanche->object, z, side * dice.Between(6, 10)));
  sequence->m_Interval = {.35f, .45f};
  Ref<TriggerCameraShake> shake = avalanche->object->Add<TriggerCameraShake>();
  shake->m_ShakeMode = TriggerCameraShake::ShakeMode::CarCamera;
  shake->AmplitudeBroad = 1.2f;
  shake->AmplitudeFine = .8f;
  Ref<TriggerParticles> snow = avalanche->object->Add<TriggerParticles>();
  const Ref<GenericEventNode> event = AddEvent(6);
  for (float z : {142.f, 160.f, 178.f}) {
    Ref<ParticleSystem> cloud = MakeEffect("avalanche", avalanche->object);
    cloud->object->Transform()->SetLocalPosition(piece.PositionAt(z, -30, 21));
    cloud->object->Transform()->SetLocalRotation(LookRotation(piece.PositionAt(z, -13, 5) - piece.PositionAt(z, -30, 21)));
    snow->m_ParticleEvents.push_back({cloud});
    event->audioSource = cloud->object;
  }
  avalanche->m_Triggerables = {sequence, shake, snow};
  event->triggerableTarget = avalanche;
  event->audioEvent = "trackEvent/Avalanche";
  return std::move(root);
}
static const ResourceMaker rocks("Track/rocks/*", MakerOf(&RollingRocks::Make));

}  // namespace content
