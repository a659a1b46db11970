// Words in brackets in the names of objects, such as "[paint]", select their material, see VehicleMaterials.h.
#include "content/cars/PartBuilder.h"
#include "content/cars/CarColliders.h"
#include "content/cars/CarMeshes.h"
#include "content/cars/ModelPieces.h"
#include "content/cars/PartSlots.h"
#include "engine/render/DrawnMesh.h"
#include "game/race/effects/CarEffects.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using Slot = DPart::ePartType;

namespace content {

void PartBuilder::BuildBody() {
  AddMeshes();
  AddDoor(CarPart::DoorL, "doorL");
  AddDoor(CarPart::DoorR, "doorR");
  AddEffects();
  AddMarkedNodes();
  AddShadowShape();
  AddColliders(model, car, offset);
}

void PartBuilder::BuildPart() {
  AddMeshes();
  AddMarkedNodes();
}

void PartBuilder::BuildWing() {
  AddMeshes();
  AddShadowShape();
}

bool PartBuilder::IsInSlot(CarPart part) const { return ReplaceableSlot(row, part) == slot; }

// ---- meshes, merged by material

// Returns true for the pieces of a door except its window pane, which bursts before the door swings.
static bool SwingsWithDoor(const CarPiece& piece) {
  return (piece.part == CarPart::DoorL || piece.part == CarPart::DoorR) && piece.finish != Finish::Glass;
}

void PartBuilder::AddMeshes() {
  Owned<Mesh> paint(new Mesh), glass(new Mesh), other(new Mesh);
  for (const CarPiece& piece : car.pieces) {
    if (!IsInSlot(piece.part) || SwingsWithDoor(piece)) continue;
    Mesh& unpainted = piece.finish == Finish::Glass ? *glass : *other;
    AppendPiece(IsPainted(piece.finish) ? *paint : unpainted, piece, Matrix4(1), {.lamps = Lamps::On});
  }
  for (Mesh* mesh : {paint.get(), glass.get(), other.get()})
    for (Vertex& vertex : mesh->vertices) vertex.position += offset;

  AddPiece(model, "shell[paint]", std::move(paint), MeshUse::Mergeable);
  AddPiece(model, "fittings[body]", std::move(other), MeshUse::Mergeable);
  const Ref<MeshRenderer> panes = AddPiece(model, "panes[cracked]", std::move(glass), MeshUse::Mergeable);
  if (panes && slot == Slot::Car) panes->object->Add<KovraEngine::Vehicles::VehicleWindow>();
}

// Returns the bounds of the car's pieces that match, if there are any.
template <class F> static std::optional<Bounds> BoundsOf(const Car& car, F isIncluded) {
  std::optional<Bounds> bounds;
  for (const CarPiece& piece : car.pieces) {
    if (!isIncluded(piece)) continue;
    if (bounds) bounds->Encapsulate(piece.mesh->bounds);
    else bounds = piece.mesh->bounds;
  }
  return bounds;
}

// Adds a door as two pieces below an object in the door's middle. name: selects the hinge
void PartBuilder::AddDoor(CarPart part, const char* name) {
  const auto isOfThisDoor = [&](const CarPiece& piece) { return piece.part == part && SwingsWithDoor(piece); };
  const std::optional<Bounds> bounds = BoundsOf(car, isOfThisDoor);
  if (!bounds) return;

  Owned<Mesh> paint(new Mesh), other(new Mesh);
  for (const CarPiece& piece : car.pieces)
    if (isOfThisDoor(piece)) AppendPiece(IsPainted(piece.finish) ? *paint : *other, piece, Matrix4(1), {.lamps = Lamps::On});
  for (Mesh* mesh : {paint.get(), other.get()})
    for (Vertex& vertex : mesh->vertices) vertex.position -= bounds->center;

  const Ref<FxDoor> door = AddNode<FxDoor>(name, bounds->center);
  AddPiece(*door->object, "panel[paint]", std::move(paint), MeshUse::Readable);
  AddPiece(*door->object, "trim[body]", std::move(other), MeshUse::Readable);
}

// Adds an invisible object that casts the shadow of the whole car, or of a removable wing.
void PartBuilder::AddShadowShape() {
  const bool isWing = slot == Slot::Wing;
  Mesh whole;
  for (const auto* pieces : {&car.pieces, &car.tracks})
    for (const CarPiece& piece : *pieces) {
      const bool isOfWing = ReplaceableSlot(row, piece.part) == Slot::Wing;
      if (isOfWing == isWing) AppendPiece(whole, piece, glm::translate(Matrix4(1), offset));
    }
  whole.Changed();

  constexpr float gridSizeOfWings = .03f;  // m; wings are thin
  Owned<Mesh> mesh(new Mesh);
  if (isWing) mesh->shadow = whole.SimplifiedShape(gridSizeOfWings);
  else SetShadowShape(*mesh, whole);
  const Ref<MeshRenderer> renderer = SceneObject::Create("shadowShape", &model)->Add<MeshRenderer>();
  renderer->mesh = KeepMesh(&model, std::move(mesh));
  renderer->mesh->bounds = whole.bounds;
}

// ---- hinges, and placeholders that the car replaces by the actual effects

// Adds a component on an object of its own. position: in the space of the car
template <class T> Ref<T> PartBuilder::AddNode(const char* name, Vector3 position) {
  const Ref<SceneObject> object = SceneObject::Create(name, &model);
  object->Transform()->SetLocalPosition(offset + position);
  return object->Add<T>();
}

void PartBuilder::AddEffects() {
  const float front = car.centerZ + car.length / 2, rear = car.centerZ - car.length / 2;
  // Heights above the ground that suit all cars
  AddNode<FxSpark>("sparks", {0, .4f, car.centerZ});
  AddNode<FxLandingSpark>("landing", {0, .1f, rear});
  AddNode<FxCrashingSpark>("crash", {0, .4f, front});
  AddNode<FxDamageSmoke>("damage smoke", {0, car.height * .6f, front - .9f});  // rises from the bonnet
  for (size_t i = 0; i < 4; ++i) AddNode<FxSmokeTyre>("tyre smoke", {car.wheels[i].center.x, 0, car.wheels[i].center.z});
}

// Adds hinges, exhaust flames and lights at the markers of the part. The body has the hinges of all parts.
void PartBuilder::AddMarkedNodes() {
  for (const Marker& marker : car.markers) {
    if (slot == Slot::Car) AddHinge(marker);
    if (!IsInSlot(marker.part)) continue;
    if (marker.name.starts_with("exhaust")) AddNode<FxExhaust>("exhaust", marker.position);
    AddLight(marker);
  }
}

// Adds a hinge of the hood or of a door, if the marker is one.
void PartBuilder::AddHinge(const Marker& marker) {
  if (marker.name == "hoodHinge") AddNode<DoorHinge>("hood hinge", marker.position);
  if (!marker.name.starts_with("doorHinge")) return;
  const Ref<DoorHinge> hinge = AddNode<DoorHinge>("door hinge", marker.position);
  hinge->hingeType = marker.position.x < 0 ? FxDoor::eHingeType::doorLeft : FxDoor::eHingeType::doorRight;
}

// Adds a light if the marker is the place of a lamp. Rear lamps also get a brake light.
void PartBuilder::AddLight(const Marker& marker) {
  const bool isFront = marker.name.starts_with("lampFront"), isRear = marker.name.starts_with("lampRear");
  if (!isFront && !isRear) return;
  AddNode<FxLightFlare>("light", marker.position)->isFrontLight = isFront;
  if (isRear) AddNode<FxLightFlare>("brake light", marker.position)->isGameLight = true;
}

// ---- offsets

Vector3 OffsetToAxle(const Car& car) { return {0, -car.wheels[Car::FrontLeft].radius, 0}; }

Vector3 OffsetToWingFoot(const Car& car) {
  const auto isOfWing = [](const CarPiece& piece) { return piece.part == CarPart::Wing; };
  const Bounds wing = BoundsOf(car, isOfWing).value_or(Bounds());
  return -Vector3(0, wing.Min().y, wing.center.z);
}

}  // namespace content
