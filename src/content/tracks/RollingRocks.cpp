// Rocks that roll down the slope on the left of a mountain road, then along the road. Players can avoid them by changing lanes.
#include "content/cars/ModelPieces.h"
#include "content/effects/Effects.h"
#include "content/tracks/Course.h"
#include "content/tracks/Dressing.h"
#include "content/tracks/Facets.h"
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
using Norv::Splines::BezierSpline, Norv::Splines::SplineTraveller;

namespace content {

// ---- a rock

static constexpr float rockRadius = 2;  // m

static Owned<Mesh> MakeRockMesh(float radius, uint32_t seed) {
  const Brush stone{0xA08468, Surface::Strata};  // distinct from the slope, also in the shade
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder(*mesh, MeshBuilder::Kind::Moving).Rock({0, -radius, 0}, Vector3(2 * radius), seed, stone);
  BreakFacets(*mesh);
  return mesh;
}

// Adds the whole rock, which rolls and damages cars.
static Ref<SceneObject> AddSolidRock(AvalancheRock& rock, Ref<BezierSpline> path) {
  const Ref<SceneObject> solid = AddPiece(*rock.object, "solid", MakeRockMesh(rockRadius, /*seed=*/5))->object;
  solid->Get<MeshRenderer>()->castsShadow = true;
  solid->layer = Layers::EngineTrigger;
  const Ref<engine::SphereCollider> collider = solid->Add<engine::SphereCollider>();
  collider->SetRadius(rockRadius);
  collider->SetTrigger(true);
  const Ref<RockImpact> body = solid->Add<RockImpact>();
  body->m_Rock = &rock;
  body->m_Damage = 48;  // percent
  const Ref<SplineTraveller> traveller = solid->Add<SplineTraveller>();
  traveller->SetSpline(path);
  traveller->SetDuration(3);  // s
  traveller->SetRotation({.Enabled = true, .Axis = {1, 0, 0}, .Revolutions = 6});
  return solid;
}

// Adds the pieces into which the rock breaks, hidden at first: two rows of three, every other piece higher.
static Ref<SceneObject> AddRubble(SceneObject& root) {
  const Ref<SceneObject> rubble = SceneObject::Create("rubble", &root);
  for (int i = 0; i < 6; ++i) {
    const int column = i % 3, row = i / 3;
    const float radius = .45f + .08f * float(column);
    const std::string name = "chunk" + std::to_string(i);  // assets/animators/rubble.json refers to these names
    const Ref<MeshRenderer> chunk = AddPiece(*rubble, name.c_str(), MakeRockMesh(radius, /*seed=*/uint32_t(20 + i)));
    chunk->object->Transform()->SetLocalPosition({.5f * float(column - 1), .3f * float(i % 2), .5f * float(row)});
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
  const Ref<BezierSpline> path = SceneObject::Create("way", root.get())->Add<BezierSpline>();  // RollingRocks sets its points
  rock->m_SolidRock = AddSolidRock(*rock, path);
  rock->m_BrokenRock = AddRubble(*root);
  rock->m_BrokenRockAnimator = rock->m_BrokenRock->Get<Animator>();
  rock->m_CameraShake = ImpulseOf("rock");
  rock->m_Trail = MakeEffect("rollingSnow", root.get());
  return root;
}
static const ResourceMaker rockMaker("Track/Rock", &MakeRock);

// ---- an avalanche of rocks

namespace {
class RollingRocks : Dressing {
 public:
  using Dressing::Dressing;
  Owned<SceneObject> Make();

 private:
  static constexpr float rollingDistance = 22;  // m that a rock rolls along the road

  // z: where the rock gets onto the road; lane: m to the right of the road's middle
  Ref<AvalancheRock> AddRock(SceneObject& parent, float z, float lane);
  void SetPath(BezierSpline& path, float z, float lane);
  Ref<SceneObject> AddWarning(SceneObject& parent, float z, float lane);
  Ref<ParticleSystem> AddCloud(SceneObject& parent, float z);  // adds a cloud of snow that comes down the slope
};
}  // namespace

// Continues a path with an arc to a point, like a bounce. height: m by which the arc's handles are raised
static void AddBounce(BezierSpline& path, Vector3 to, float height) {
  const Vector3 from = path.m_Points.back();
  const Vector3 tangent = (to - from) * .4f, hop{0, height, 0};
  path.m_Points.insert(path.m_Points.end(), {from + tangent + hop, to - tangent + hop, to});
}

void RollingRocks::SetPath(BezierSpline& path, float z, float lane) {
  // First, the rock bounces down the slope on the left of the road. The positions fit MountainStyle in Areas.cpp.
  constexpr float highBounce = 3, lowBounce = .7f;  // m
  path.m_Points = {piece.PositionAt(z - 6, /*d=*/-29, /*h=*/22)};
  AddBounce(path, piece.PositionAt(z - 3, /*d=*/-17, /*h=*/10.5f), highBounce);

  // Then the rock bounces onto the road, and along it.
  AddBounce(path, piece.PositionAt(z, lane, rockRadius), highBounce);
  for (float progress : {.25f, .5f, .75f, 1.f})
    AddBounce(path, piece.PositionAt(z + progress * rollingDistance, lane, rockRadius), lowBounce);
  path.m_Modes.assign(size_t(path.CurveCount()) + 1, Norv::Splines::BezierControlPointMode::Free);
}

Ref<AvalancheRock> RollingRocks::AddRock(SceneObject& parent, float z, float lane) {
  const Ref<SceneObject> instance = Resources::Load<SceneObject>("Track/Rock")->Copy(&parent);
  SetPath(*instance->Get<BezierSpline>(Scope::Descendants), z, lane);
  const Ref<AvalancheRock> rock = instance->Get<AvalancheRock>();
  rock->m_Warning = AddWarning(*instance, z, lane);
  return rock;
}

// Adds invisible screens that make AI drivers pass the rock. They run from the road's edge on the rock's side to the free side of
// the rock, then along its path.
Ref<SceneObject> RollingRocks::AddWarning(SceneObject& parent, float z, float lane) {
  constexpr float startDistance = 45;      // m from the beginning of the warning to the place where the rock gets onto the road
  constexpr float passingDistance = 3.5f;  // m from the rock to a passing car
  const float side = lane < 0 ? -1.f : 1.f;
  const float freeSide = lane - side * passingDistance;
  const Vector3 start = piece.PositionAt(z - startDistance, side * Course::halfRoadWidth);
  const Vector3 besideRock = piece.PositionAt(z, freeSide);
  const Vector3 end = piece.PositionAt(z + rollingDistance, freeSide);

  const Ref<SceneObject> warning = SceneObject::Create("warning", &parent);
  const auto addScreen = [&](const Vector3& from, const Vector3& to) {
    const Vector3 way = to - from;
    const Ref<SceneObject> screen = SceneObject::Create("screen", warning);
    screen->layer = Layers::EngineAIAvoid;
    screen->Transform()->SetLocalPosition((from + to) / 2.f + Vector3Up);
    screen->Transform()->SetLocalRotation(LookRotation(way));
    screen->Add<engine::BoxCollider>()->SetSize({.3f, 4, Magnitude(way)});
  };
  addScreen(start, besideRock);
  addScreen(besideRock, end);
  warning->SetActive(false);
  return warning;
}

Ref<ParticleSystem> RollingRocks::AddCloud(SceneObject& parent, float z) {
  const Vector3 top = piece.PositionAt(z, /*d=*/-30, /*h=*/21), foot = piece.PositionAt(z, /*d=*/-13, /*h=*/5);
  const Ref<ParticleSystem> cloud = MakeEffect("avalanche", &parent);
  cloud->object->Transform()->SetLocalPosition(top);
  cloud->object->Transform()->SetLocalRotation(LookRotation(foot - top));
  return cloud;
}

Owned<SceneObject> RollingRocks::Make() {
  static constexpr float rockPlaces[] = {150, 166, 182}, cloudPlaces[] = {142, 160, 178};  // z
  const Ref<Avalanche> avalanche = SceneObject::Create("avalanche", root.get())->Add<Avalanche>();

  const Ref<AvalancheRockSequence> rocks = avalanche->object->Add<AvalancheRockSequence>();
  rocks->m_Interval = {.35f, .45f};                 // s
  const float side = PickOuterSide(rockPlaces[1]);  // all rocks end up on this side of the road; the other side is free
  for (const float z : rockPlaces) rocks->m_Rocks.push_back(AddRock(*avalanche->object, z, side * dice.Between(6, 10)));

  const Ref<TriggerCameraShake> shake = avalanche->object->Add<TriggerCameraShake>();
  shake->m_ShakeMode = TriggerCameraShake::ShakeMode::CarCamera;
  shake->AmplitudeBroad = 1.2f;
  shake->AmplitudeFine = .8f;

  const Ref<TriggerParticles> snow = avalanche->object->Add<TriggerParticles>();
  for (const float z : cloudPlaces) snow->m_ParticleEvents.push_back({AddCloud(*avalanche->object, z)});

  avalanche->m_Triggerables = {rocks, shake, snow};
  const Ref<GenericEventNode> event = AddEvent(/*z=*/6);
  event->triggerableTarget = avalanche;
  event->audioEvent = "trackEvent/Avalanche";
  event->audioSource = snow->m_ParticleEvents.back().ParticleSystem->object;
  return std::move(root);
}
static const ResourceMaker rocksOnPieces("Track/rocks/*", MakerOf(&RollingRocks::Make));

}  // namespace content
