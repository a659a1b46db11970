// Rocks that roll down the slope on the left of a mountain road, then along the road. Players can avoid them by changing lanes.
#include "content/cars/ModelPieces.h"
#include "content/effects/Effects.h"
#include "content/tracks/Course.h"
#include "content/tracks/Dressing.h"
#include "core/Layers.h"
#include "core/splines/SplineTraveller.h"
#include "engine/animation/Animator.h"
#include "engine/physics/Collider.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/setpieces/Avalanche.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TriggerActions.h"

using KovraEngine::Avalanche, KovraEngine::AvalancheRock, KovraEngine::AvalancheRockSequence, KovraEngine::RockImpact;

namespace content {

static constexpr float rockRadius = 2;        // m
static constexpr float rollingDistance = 22;  // m that a rock rolls along the road

static Owned<Mesh> MakeRockMesh(float radius, uint32_t seed) {
  const Brush stone{0xA08468, Surface::Strata};  // distinct from the slope, also in the shade
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder(*mesh, MeshBuilder::Kind::Moving).Rock({0, -radius, 0}, Vector3(2 * radius), seed, stone);
  BreakFacets(*mesh);
  return mesh;
}

// Adds the whole rock, which rolls and damages cars.
static Ref<SceneObject> AddSolidRock(AvalancheRock& rock, Ref<Norv::Splines::BezierSpline> path) {
  const Ref<SceneObject> solid = AddPiece(*rock.object, "solid", MakeRockMesh(rockRadius, 5))->object;
  solid->Get<MeshRenderer>()->castsShadow = true;
  solid->layer = Layers::EngineTrigger;
  const Ref<engine::SphereCollider> collider = solid->Add<engine::SphereCollider>();
  collider->SetRadius(rockRadius);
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

// Adds the pieces into which the rock breaks, hidden at first.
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
static const ResourceMaker rockMaker("Track/Rock", &MakeRock);

namespace {
class RollingRocks : Dressing {
 public:
  using Dressing::Dressing;
  Owned<SceneObject> Make();

 private:
  // lane: m to the right of the road's middle
  Ref<AvalancheRock> AddRock(SceneObject& parent, float z, float lane);
  Ref<SceneObject> AddWarning(SceneObject& parent, float z, float lane);
  Ref<ParticleSystem> AddCloud(SceneObject& parent, float z);
};
}  // namespace

Ref<AvalancheRock> RollingRocks::AddRock(SceneObject& parent, float z, float lane) {
  const Ref<SceneObject> instance = Resources::Load<SceneObject>("Track/Rock")->Copy(&parent);
  // Both places are on the slope of MountainStyle (Areas.cpp), on the left of the road, like the places in AddCloud.
  const Vector3 onSlope = piece.PositionAt(z - 6, /*d=*/-29, /*h=*/22), atFoot = piece.PositionAt(z - 3, -17, 10.5f);
  std::vector<Vector3> keys{onSlope, atFoot};
  const size_t keysBesideRoad = keys.size();
  for (float progress : {0.f, .25f, .5f, .75f, 1.f})
    keys.push_back(piece.PositionAt(z + progress * rollingDistance, lane, rockRadius));
  Norv::Splines::BezierSpline& spline = *instance->Get<Norv::Splines::BezierSpline>(Scope::Descendants);
  spline.m_Points = {keys[0]};                             // each further key comes with two control points before it
  for (size_t i = 0; i + 1 < keys.size(); ++i) {           // each section starts and ends steeply, like a bounce
    const float hopHeight = i < keysBesideRoad ? 3 : .7f;  // m
    const Vector3 tangent = (keys[i + 1] - keys[i]) * .4f, hop{0, hopHeight, 0};
    spline.m_Points.insert(spline.m_Points.end(), {keys[i] + tangent + hop, keys[i + 1] - tangent + hop, keys[i + 1]});
  }
  spline.m_Modes.assign(keys.size(), Norv::Splines::BezierControlPointMode::Free);
  const Ref<AvalancheRock> rolling = instance->Get<AvalancheRock>();
  rolling->m_Warning = AddWarning(*instance, z, lane);
  return rolling;
}

// Adds invisible screens that make AI drivers pass the rock. They run from the road's edge on the rock's side to the free side of
// the rock, then along its path.
Ref<SceneObject> RollingRocks::AddWarning(SceneObject& parent, float z, float lane) {
  constexpr float startDistance = 45;      // m from the beginning of the warning to the place where the rock gets onto the road
  constexpr float passingDistance = 3.5f;  // m from the rock to a passing car
  const float side = lane < 0 ? -1.f : 1.f, freeSide = lane - side * passingDistance;
  Ref<SceneObject> warning = SceneObject::Create("warning", &parent);
  const Vector3 corners[] = {piece.PositionAt(z - startDistance, side * Course::halfRoadWidth), piece.PositionAt(z, freeSide),
      piece.PositionAt(z + rollingDistance, freeSide)};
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

// Adds a cloud of snow that comes down the slope.
Ref<ParticleSystem> RollingRocks::AddCloud(SceneObject& parent, float z) {
  const Vector3 top = piece.PositionAt(z, -30, 21), foot = piece.PositionAt(z, -13, 5);
  const Ref<ParticleSystem> cloud = MakeEffect("avalanche", &parent);
  cloud->object->Transform()->SetLocalPosition(top);
  cloud->object->Transform()->SetLocalRotation(LookRotation(foot - top));
  return cloud;
}

Owned<SceneObject> RollingRocks::Make() {
  static constexpr float rockPlaces[] = {150, 166, 182}, cloudPlaces[] = {142, 160, 178};  // z
  const Ref<Avalanche> avalanche = SceneObject::Create("avalanche", root.get())->Add<Avalanche>();
  const Ref<AvalancheRockSequence> sequence = avalanche->object->Add<AvalancheRockSequence>();
  const float side = PickOuterSide(rockPlaces[1]);  // all rocks end up on this side of the road; the other one is free
  for (const float z : rockPlaces) sequence->m_Rocks.push_back(AddRock(*avalanche->object, z, side * dice.Between(6, 10)));
  sequence->m_Interval = {.35f, .45f};
  const Ref<TriggerCameraShake> shake = avalanche->object->Add<TriggerCameraShake>();
  shake->m_ShakeMode = TriggerCameraShake::ShakeMode::CarCamera;
  shake->AmplitudeBroad = 1.2f;
  shake->AmplitudeFine = .8f;
  const Ref<TriggerParticles> snow = avalanche->object->Add<TriggerParticles>();
  const Ref<GenericEventNode> event = AddEvent(/*z=*/6);
  for (const float z : cloudPlaces) snow->m_ParticleEvents.push_back({AddCloud(*avalanche->object, z)});
  avalanche->m_Triggerables = {sequence, shake, snow};
  event->triggerableTarget = avalanche;
  event->audioEvent = "trackEvent/Avalanche";
  event->audioSource = snow->m_ParticleEvents.back().ParticleSystem->object;
  return std::move(root);
}
static const ResourceMaker rocksOnPieces("Track/rocks/*", MakerOf(&RollingRocks::Make));

}  // namespace content
