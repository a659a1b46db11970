// Dangers beside the roads of Siberia: turrets, radio masts, missiles, rocks and camps; and places at which a helicopter over Los
// Angeles fires.
#include "content/tracks/Dangers.h"
#include "content/cars/Models.h"
#include "content/effects/Effects.h"
#include "content/race/Missiles.h"
#include "content/tracks/Dressing.h"
#include "core/Layers.h"
#include "core/TextHash.h"
#include "core/splines/SplineTraveller.h"
#include "engine/animation/Animator.h"
#include "engine/core/Static.h"
#include "engine/physics/Collider.h"
#include "engine/storage/Resources.h"
#include "game/race/setpieces/Avalanche.h"
#include "game/race/setpieces/BlackHawkOld.h"
#include "game/race/setpieces/TurretGroup.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TrackMarkers.h"
#include "game/race/track/TriggerActions.h"

using namespace KovraEngine;
using KovraEngine::Gameplay::FormationAttackFormation, KovraEngine::Gameplay::FormationAttackSequence,
    KovraEngine::Gameplay::FormationAttackTargetMarker;

namespace content {

// Selects the dangers of a piece. By a hash of its name, a piece of open road is of one of three kinds. A race with a single danger
// (story F, M or O) has it on most of them; a race with several (Q, Z and P) has a kind for each.
std::vector<Danger> DangersOn(const Piece& piece, const std::string& name) {
  struct Occurrence {
    std::string_view danger;
    NODE_ID story;
    std::array<bool, 3> isOnKind;  // for each kind of piece
  };
  static constexpr Occurrence occurrences[] = {
      {"turrets", NODE_ID::F, {true, true, false}},
      {"turrets", NODE_ID::Q, {true, false, false}},
      {"missiles", NODE_ID::M, {true, true, true}},
      {"missiles", NODE_ID::Z, {false, true, false}},
      {"rocks", NODE_ID::O, {true, true, false}},
      {"rocks", NODE_ID::P, {false, false, true}},
      {"camp", NODE_ID::N, {true, true, true}},
  };
  std::vector<Danger> dangers;
  if (!IsInSiberia(piece.area) && piece.shape != Shape::Tunnel && TextHash(name) % 2) dangers.push_back({"pursuit", NODE_ID::J});
  const bool hasSlope = piece.area == Area::Mountain || piece.area == Area::Ice;
  const bool isOpenRoad = piece.shape != Shape::Tunnel && piece.shape != Shape::Jump && piece.shape != Shape::Fork;
  if (!isOpenRoad || (!hasSlope && piece.area != Area::Bunker)) return dangers;
  const bool isSweep = piece.shape == Shape::Sweep;
  const size_t pieceKind = isSweep ? 0 : TextHash(name) % 3;  // long bends are too few for three kinds
  for (const Occurrence& occurrence : occurrences) {
    // Underground there are only turrets, and none in long bends, where their targets would be visible too late.
    const bool isPossible = hasSlope || (occurrence.danger == "turrets" && !isSweep);
    if (isPossible && occurrence.isOnKind[pieceKind]) dangers.push_back({std::string(occurrence.danger), occurrence.story});
  }
  return dangers;
}

namespace {
class Dangers : Dressing {
 public:
  using Dressing::Dressing;
  Owned<SceneObject> MakeTurrets();
  Owned<SceneObject> MakeMissiles();
  Owned<SceneObject> MakeRocks();
  Owned<SceneObject> MakeCamp();
  Owned<SceneObject> MakePursuit();

 private:
  float SideInDanger(float z);  // 1: right, -1: left
  Ref<AvalancheRock> AddRock(SceneObject& parent, float z, float lane);
  Ref<SceneObject> AddWarning(SceneObject& parent, float z, float lane);
};
}  // namespace

// Returns the side to which a bend carries cars that don't steer; random on a straight.
float Dangers::SideInDanger(float z) {
  const float turn = piece.Yaw(z) - piece.Yaw(0), randomSide = dice.Chance(.5f) ? 1.f : -1.f;
  if (std::abs(turn) < .1f) return randomSide;
  return turn > 0 ? -1 : 1;
}

// ---- turrets

static Owned<SceneObject> MakeTurret(const std::string&) {
  constexpr float height = 4.4f;  // m of the gun above the road
  const Brush concrete{0x8C949C, Surface::Concrete}, steel{0x3E464E, Surface::Car, .3f, 2}, dark{0x1E2226, Surface::Car, .3f, 2};
  Owned<SceneObject> turret = SceneObject::CreateTemplate("Turret");
  Owned<Mesh> base(new Mesh);
  MeshBuilder baseBuilder(*base);
  baseBuilder.Column({0, -6, 0}, 1.9f, 1.5f, 6 + height - .9f, 8, concrete);
  baseBuilder.Column({0, height - 1.5f, 0}, 1.72f, 1.72f, .35f, 8, {0xE0B030, Surface::Hazard});
  baseBuilder.Column({0, height - .9f, 0}, 1.05f, .95f, .4f, 12, steel);
  AddPiece(*turret, "base", std::move(base))->castsShadow = true;

  Ref<SceneObject> gun = SceneObject::Create("gun", turret.get());
  gun->Transform()->SetLocalPosition({0, height, 0});
  Owned<Mesh> head(new Mesh);
  MeshBuilder headBuilder(*head, MeshBuilder::Kind::Moving);
  headBuilder.Box({0, -.45f, -.2f}, {1.7f, 1, 2}, steel, dark);
  headBuilder.Box({0, .5f, -.5f}, {.9f, .3f, 1}, dark);
  for (float side : {-.5f, .5f}) {
    headBuilder.Pipe({side, .05f, .7f}, {side, .05f, 2.7f}, .14f, 8, dark, Ends::Closed);
    headBuilder.Pipe({side, .05f, 2.45f}, {side, .05f, 2.75f}, .2f, 8, steel, Ends::Closed);
  }
  headBuilder.Box({0, .02f, .82f}, {.28f, .28f, .1f}, {0xFF2010, Surface::Glow});
  AddPiece(*gun, "head", std::move(head))->castsShadow = true;
  Ref<SceneObject> muzzle = SceneObject::Create("muzzle", gun);
  muzzle->Transform()->SetLocalPosition({0, .05f, 2.9f});

  Ref<TurretUnit> unit = turret->Add<TurretUnit>();
  unit->m_GunTransform = gun->Transform();
  unit->m_MuzzleTransform = muzzle->Transform();
  unit->m_LaunchEffect = AddLaunchFlare(*muzzle);
  return turret;
}
static const ResourceMaker turret("Race/Turret", &MakeTurret);

// The radio mast that the turrets guard: a lattice in red and white, with dishes along the road.
static Owned<SceneObject> MakeMast(const std::string&) {
  constexpr float top = 24, bottomHalfWidth = 1.8f, topHalfWidth = .8f, sectionHeight = 4, buriedHeight = 8;  // m
  const Brush red{0xC83A28}, white{0xF0F2F2}, dish{0xB8C2CA};
  Owned<SceneObject> mast = SceneObject::CreateTemplate("Mast");
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  const auto leg = [](int i, float h) {
    const float halfWidth = Lerp(bottomHalfWidth, topHalfWidth, Clamp01(h / top));
    return Vector3(i % 4 == 0 || i % 4 == 3 ? -halfWidth : halfWidth, h, i % 4 < 2 ? -halfWidth : halfWidth);
  };
  bool isRed = false;
  for (float h = -buriedHeight; h < top; h += sectionHeight) {
    for (int i = 0; i < 4; ++i) {
      builder.Beam(leg(i, h), leg(i, h + sectionHeight), .5f, isRed ? red : white);
      builder.Beam(leg(i, h), leg(i + 1, h + sectionHeight), .25f, isRed ? red : white);
    }
    isRed = !isRed;
  }
  for (auto [h, side] : {std::pair(20.f, -1.f), {16, 1}, {12, -1}})
    builder.Pipe({0, h, side * 1.2f}, {0, h, side * 1.6f}, 1.4f, 16, dish, Ends::Closed);
  builder.Box({0, top, 0}, Vector3(.5f), {0xFF2818, Surface::Glow});
  AddPiece(*mast, "shape", std::move(mesh))->castsShadow = true;
  return mast;
}
static const ResourceMaker mast("Track/Mast", &MakeMast);

static FormationAttackSequence TurretAttack(int volleys) {
  FormationAttackSequence sequence;
  const auto formation = [](std::vector<std::vector<float>> rows) {
    return FormationAttackFormation{
        .Rows = std::move(rows),
        .AllowColumnReversal = true,
        .AllowColumnInversion = true,
        .RowForwardSpacing = {12, 16},
        .FormationWidth = 18,
    };
  };
  sequence.Formations = {formation({{.1f}, {0, .3f}, {.38f}})};
  sequence.Repeats = volleys - 1;
  sequence.AttackInterval = {.2f, .4f};
  sequence.TargetLockTime = {.55f, .95f};  // no car has passed the guns by then, so all drivers see them fire
  sequence.LaunchBufferTime = .15f;
  sequence.LaunchBufferTimeIncrement = 0;
  sequence.LeadDistance = 165;
  return sequence;
}

Owned<SceneObject> Dangers::MakeTurrets() {
  static const FormationAttackSequence once = TurretAttack(1), twice = TurretAttack(2);
  // In a long bend turrets fire twice, beginning where the road turns away from the slope, so that their targets are visible.
  const bool isLong = piece.shape == Shape::Sweep;
  float from = 0;  // m
  if (isLong) from = piece.Yaw(40) > 0 ? 20 : 120;
  const float first = from + (isLong ? 130 : 110), spacing = isLong ? 55 : 35;
  Ref<TurretGroupController> group = AddGate("turrets", from + 12, /*length=*/12)->object->Add<TurretGroupController>();
  Ref<TurretAttackController> attack = group->object->Add<TurretAttackController>();
  attack->AttackSequences = {isLong ? &twice : &once};
  attack->TargetPlayerIfIdle = false;
  attack->m_TargetMarkerTemplate = Resources::Load<FormationAttackTargetMarker>("Race/AttackMarker");
  attack->m_ProjectileData = {.ProjectileTemplate = Resources::Load<TurretMissile>("Race/TurretMissile"),
      .Damage = 15,
      .DamageRadius = 2.2f,
      .TravelTime = 1.1f};
  const bool isBelowGround = piece.area == Area::Bunker;
  float offset = (isBelowGround ? 9.7f : 12.6f) * (dice.Chance(.5f) ? 1.f : -1.f);
  for (int i = 0; i < 3; ++i) {
    const Ref<SceneObject> instance = Put("Race/Turret", {.z = first + float(i) * spacing, .d = offset, .turn = 180});
    if (isBelowGround) instance->Transform()->SetLocalScale(Vector3(.7f));
    group->m_Units.push_back(instance->Get<TurretUnit>());
    offset = -offset;
  }
  if (!isBelowGround) Put("Track/Mast", {.z = from + 162, .d = offset * 1.4f});
  return std::move(root);
}

// ---- missiles that come from behind and hit places further along one side of the road

Owned<SceneObject> Dangers::MakeMissiles() {
  Ref<TriggerRelay> relay = SceneObject::Create("missiles", root.get())->Add<TriggerRelay>();
  const float side = SideInDanger(145);
  for (float z : {110.f, 133.f, 156.f, 179.f}) {
    Ref<SceneObject> shot = SceneObject::Create("shot", relay->object), place = SceneObject::Create("target", shot);
    place->Transform()->SetLocalPosition(piece.PositionAt(z, side * dice.Between(8, 12)));
    Ref<TriggerMissile> missile = shot->Add<TriggerMissile>();
    missile->m_Destination = place->Transform();
    missile->m_MissileTemplate = Resources::Load<BlackHawkMissile>("Race/GunshipMissile");
    missile->m_MarkerTemplate = Resources::Load<FormationAttackTargetMarker>("Race/AttackMarker");
    missile->m_TravelDuration = 0;
    missile->m_Damage = 130;  // a car takes half of it when it touches the explosion, and the rest if it stays there
    missile->m_DamageRadius = 3;
    relay->m_Triggerables.push_back(missile);
  }
  AddEvent(6)->triggerableTarget = relay;
  return std::move(root);
}

// ---- rocks that roll down the slope, then along the road; players can avoid them by changing lanes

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
  const Ref<RollingRock> body = solid->Add<RollingRock>();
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

Ref<AvalancheRock> Dangers::AddRock(SceneObject& parent, float z, float lane) {  // lane: m to the right of the road's middle
  Ref<SceneObject> instance = Resources::Load<SceneObject>("Track/Rock")->Copy(&parent);
  std::vector<Vector3> keys{piece.PositionAt(z - 6, -29, 22), piece.PositionAt(z - 3, -17, 10.5f)};
  for (float progress : {0.f, .25f, .5f, .75f, 1.f}) keys.push_back(piece.PositionAt(z + progress * 22, lane, rockSize));
  Norv::Splines::BezierSpline& spline = *instance->Get<Norv::Splines::BezierSpline>(Scope::Descendants);
  spline.m_Points = {keys[0]};
  for (size_t i = 0; i + 1 < keys.size(); ++i) {  // each section starts and ends steeply, like a bounce
    const Vector3 tangent = (keys[i + 1] - keys[i]) * .4f, hop{0, i < 2 ? 3.f : .7f, 0};
    spline.m_Points.insert(spline.m_Points.end(), {keys[i] + tangent + hop, keys[i + 1] - tangent + hop, keys[i + 1]});
  }
  spline.m_Modes.assign(keys.size(), Norv::Splines::BezierControlPointMode::Free);
  const Ref<AvalancheRock> rolling = instance->Get<AvalancheRock>();
  rolling->m_Warning = AddWarning(*instance, z, lane);
  return rolling;
}

// Invisible screens that make AI drivers pass the rock: from the near edge of the road to the rock's other side, then along its
// path.
Ref<SceneObject> Dangers::AddWarning(SceneObject& parent, float z, float lane) {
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

Owned<SceneObject> Dangers::MakeRocks() {
  Ref<Avalanche> avalanche = SceneObject::Create("avalanche", root.get())->Add<Avalanche>();
  Ref<AvalancheRockSequence> sequence = avalanche->object->Add<AvalancheRockSequence>();
  const float side = SideInDanger(166);  // all rocks come down on this side; the other one is free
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

// ---- a camp: watchtowers with lights, and loose things

static Owned<SceneObject> MakeWatchtower(const std::string&) {
  const Brush wood{0x6E5640}, roof{0x4A5540}, steel{0x3E464E};
  Owned<SceneObject> tower = SceneObject::CreateTemplate("Watchtower");
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  for (float x : {-1.1f, 1.1f})
    for (float z : {-1.1f, 1.1f}) builder.Beam({x * 1.3f, -4, z * 1.3f}, {x, 8.2f, z}, .2f, wood);
  for (float side : {-1.2f, 1.2f}) {
    builder.Beam({-1.2f, 1, side}, {1.2f, 5.2f, side}, .13f, wood);
    builder.Beam({side, 1, 1.2f}, {side, 5.2f, -1.2f}, .13f, wood);
  }
  builder.Box({0, 5.4f, 0}, {3, .25f, 3}, wood);
  for (float side : {-1.45f, 1.45f}) {
    builder.Box({side, 5.6f, 0}, {.1f, 1, 3}, wood);
    builder.Box({0, 5.6f, side}, {3, 1, .1f}, wood);
  }
  builder.Box({0, 8.1f, 0}, {3.4f, .3f, 3.4f}, roof);
  builder.Pipe({0, 6.9f, -1.3f}, {0, 6.8f, -1.8f}, .4f, 10, steel, Ends::Closed);
  builder.Pipe({0, 6.79f, -1.81f}, {0, 6.78f, -1.86f}, .34f, 10, {0xFFF4D0, Surface::Glow}, Ends::Closed);
  AddPiece(*tower, "shape", std::move(mesh))->castsShadow = true;
  tower->Add<CombinableObject>();
  return tower;
}
static const ResourceMaker watchtower("Track/Watchtower", &MakeWatchtower);

Owned<SceneObject> Dangers::MakeCamp() {
  for (float z : {50.f, 105.f, 160.f}) {
    const float side = dice.Chance(.5f) ? 1.f : -1.f;
    Put("Track/Watchtower", {.z = z, .d = side * 12.6f});
    Pile("crate", z + 5, side, {.width = 3, .height = 2});
    Pile("redBarrel", z + 9, side, {.width = 3, .height = 2});
    Pile("crate", z + 14, -side, {.width = 2, .height = 2});
  }
  root->Add<MeshCombineParent>();
  MergeMarkedMeshes();
  return std::move(root);
}

// ---- targets of a helicopter that follows the player, in levels that have one

Owned<SceneObject> Dangers::MakePursuit() {
  Ref<BlackhawkMissileEventTrigger> trigger = AddGate("pursuit", 30, /*length=*/6)->object->Add<BlackhawkMissileEventTrigger>();
  Ref<SceneObject> target = SceneObject::Create("target", root.get());
  target->Transform()->SetLocalPosition(piece.PositionAt(125, dice.Between(-4, 4)));
  trigger->targetTransform = target->Transform();
  return std::move(root);
}

static const ResourceMaker turrets("Track/turrets/*", MakerOf(&Dangers::MakeTurrets)),
    missiles("Track/missiles/*", MakerOf(&Dangers::MakeMissiles)), rocks("Track/rocks/*", MakerOf(&Dangers::MakeRocks)),
    pursuit("Track/pursuit/*", MakerOf(&Dangers::MakePursuit)), camp("Track/camp/*", MakerOf(&Dangers::MakeCamp));

}  // namespace content
