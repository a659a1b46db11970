#include "content/tracks/SteeringHints.h"
#include "content/cars/ModelPieces.h"
#include "content/race/RaceNumbers.h"
#include "content/tracks/MeshBuilder.h"
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "game/race/session/tutorials/PlaceOnDrivingLine.h"
#include "game/race/session/tutorials/TutorialInGameHints.h"
#include "game/race/session/tutorials/TutorialSteeringWaypoint.h"

namespace content {

static constexpr Brush hintYellow{0xFFD400, Surface::Glow}, hintWhite{0xF4F6F8, Surface::Glow};

// Adds a mesh that `build` fills. build: void(MeshBuilder&)
template <class F> static void AddShape(SceneObject& object, const char* name, F build) {
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  build(builder);
  AddPiece(object, name, std::move(mesh));
}

// ---- hints around the car

static constexpr float hintHeight = .35f;  // m; lower, a long car would hide half of the hints

// Adds a flat arc around the origin. Its middle is in the direction of z, which points away from the camera.
static void AddSemicircle(SceneObject& object) {
  constexpr int segments = 24;
  constexpr float arcDegrees = 170, innerRadius = 1.15f, outerRadius = 1.25f;
  const auto arcPoint = [](int i, float radius) {
    const float angle = (float(i) / segments - .5f) * arcDegrees * Pi / 180;
    return Vector3(std::sin(angle) * radius, hintHeight, std::cos(angle) * radius);
  };
  AddShape(object, "arc", [&](MeshBuilder& builder) {
    for (int i = 0; i < segments; ++i)
      builder.Quad(arcPoint(i, innerRadius), arcPoint(i, outerRadius), arcPoint(i + 1, outerRadius), arcPoint(i + 1, innerRadius),
          hintWhite);
  });
}

static void AddPointer(SceneObject& object) {
  AddShape(object, "pointer", [](MeshBuilder& builder) {
    builder.Triangle({-.25f, hintHeight, .4f}, {0, hintHeight, 1.1f}, {.25f, hintHeight, .4f}, hintYellow);
  });
}

static void AddDisc(SceneObject& object, float radius) {
  AddShape(object, "disc", [&](MeshBuilder& builder) {
    builder.Pipe({0, 0, 0}, {0, 0, .02f}, radius, 20, hintWhite, Ends::Closed);
  });
}

Ref<TutorialInGameHints> AddSteeringHints(SceneObject& parent) {
  const Ref<SceneObject> root = SceneObject::Create("Hints", &parent);
  const Ref<TutorialInGameHints> hints = root->Add<TutorialInGameHints>();
  const auto addPart = [](const char* name, Ref<SceneObject> to) { return SceneObject::Create(name, to)->Transform(); };
  hints->semicircle = addPart("Semicircle", root);
  hints->wedge = addPart("Wedge", hints->semicircle->object);
  hints->thumb = addPart("Thumb", root);
  hints->thumbInner = addPart("ThumbInner", hints->thumb->object);

  AddSemicircle(*hints->semicircle->object);
  AddPointer(*hints->wedge->object);
  AddDisc(*hints->thumb->object, /*radius=*/.3f);
  AddDisc(*hints->thumbInner->object, /*radius=*/.12f);
  root->SetActive(false);
  return hints;
}

// ---- waypoints

// Adds an arrow that points down.
static Ref<Transform> AddArrow(SceneObject& parent) {
  const Ref<SceneObject> arrow = SceneObject::Create("Arrow", &parent);
  AddShape(*arrow, "arrow", [](MeshBuilder& builder) {
    builder.Triangle({1.5f, 1.6f, 0}, {0, 0, 0}, {-1.5f, 1.6f, 0}, hintYellow);  // visible from both sides
    builder.Triangle({-1.5f, 1.6f, 0}, {0, 0, 0}, {1.5f, 1.6f, 0}, hintYellow);
  });
  return arrow->Transform();
}

// Adds the numbers 1 to 3 above the arrow, of which the waypoint shows one.
static void AddNumbers(TutorialSteeringWaypoint& waypoint) {
  const Ref<SceneObject> numbers = SceneObject::Create("Numbers", waypoint.arrowIndicator->object);
  numbers->Transform()->SetLocalPosition({0, 3.2f, 0});
  numbers->Transform()->SetLocalRotation(Euler(0, 180, 0));  // towards the approaching player
  numbers->Transform()->SetLocalScale(Vector3(2.4f));
  const auto countdown = AddStartNumbers(*numbers);  // 3, 2, 1 and "GO"
  for (size_t i : {2, 1, 0}) waypoint.numberList.push_back(countdown[i]->Transform());
}

void AddWaypoint(SceneObject& parent, int number, const WaypointPlace& place) {
  constexpr float arrowTip = 7;  // m above the road
  // A waypoint's arrow floats high above its object, which is therefore below the road.
  constexpr float originHeight = arrowTip - TutorialSteeringWaypoint::arrowHeight;
  const Ref<PlaceOnDrivingLine> placement = SceneObject::Create("Waypoint", &parent)->Add<PlaceOnDrivingLine>();
  placement->distance = place.distance;
  placement->aside = place.aside;

  const Ref<SceneObject> trigger = SceneObject::Create("Trigger", placement->object);
  trigger->Transform()->SetLocalPosition({0, originHeight, 0});
  trigger->layer = Layers::EngineTrigger;
  const Ref<engine::BoxCollider> gate = trigger->Add<engine::BoxCollider>();
  gate->SetSize({7, 6, 4});
  gate->SetCenter({0, 2 - originHeight, 0});  // 2 m above the road
  gate->SetTrigger(true);

  const Ref<TutorialSteeringWaypoint> waypoint = trigger->Add<TutorialSteeringWaypoint>();
  waypoint->arrowIndicator = AddArrow(*trigger);
  AddNumbers(*waypoint);
  waypoint->setActiveNumber(number - 1);  // an index
  trigger->SetActive(false);
}

}  // namespace content
