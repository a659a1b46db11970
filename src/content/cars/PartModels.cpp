// Models of all parts of a car: its body with doors, lights and colliders; front, side, rear and hood; and wings. Words in brackets
// in the names of objects, such as "[paint]", select their material, see VehicleMaterials.h.
#include "content/PathParts.h"
#include "content/cars/CarMeshes.h"
#include "content/cars/ModelPieces.h"
#include "content/cars/PartSlots.h"
#include "content/cars/VehicleShapes.h"
#include "engine/core/Text.h"
#include "engine/render/DrawnMesh.h"
#include "engine/storage/ResourceMaker.h"
#include "game/data/sheets/cars/car.h"
#include "game/race/effects/CarEffects.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using Slot = DPart::ePartType;

namespace content {

// ---- meshes, merged by material

// Returns true for the pieces of a door except its window pane, which bursts before the door swings.
static bool SwingsWithDoor(const CarPiece& piece) {
  return (piece.part == CarPart::DoorL || piece.part == CarPart::DoorR) && piece.finish != Finish::Glass;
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

// Adds a door as two pieces below an object in the door's middle, whose name selects the hinge.
static void AddDoor(SceneObject& model, const Car& car, CarPart part, const char* name, Vector3 offset) {
  const auto isOfThisDoor = [&](const CarPiece& piece) { return piece.part == part && SwingsWithDoor(piece); };
  const std::optional<Bounds> bounds = BoundsOf(car, isOfThisDoor);
  if (!bounds) return;
  Owned<Mesh> paint(new Mesh), unpainted(new Mesh);
  for (const CarPiece& piece : car.pieces)
    if (isOfThisDoor(piece)) AppendPiece(IsPainted(piece.finish) ? *paint : *unpainted, piece, Matrix4(1), {.lamps = Lamps::On});
  for (Mesh* mesh : {paint.get(), unpainted.get()})
    for (Vertex& vertex : mesh->vertices) vertex.position -= bounds->center;
  Ref<SceneObject> door = SceneObject::Create(name, &model);
  door->Transform()->SetLocalPosition(offset + bounds->center);
  door->Add<FxDoor>();
  AddPiece(*door, "panel[paint]", std::move(paint), MeshUse::Readable);
  AddPiece(*door, "trim[body]", std::move(unpainted), MeshUse::Readable);
}

// Adds the pieces of a slot, merged by material. offset: moves the origin from the ground up to the height of the axles
static void AddPieces(SceneObject& model, const Car& car, Row<DCar> row, Slot slot, Vector3 offset) {
  Owned<Mesh> paint(new Mesh), window(new Mesh), unpainted(new Mesh);
  const auto meshFor = [&](const CarPiece& piece) -> Mesh& {
    if (IsPainted(piece.finish)) return *paint;
    return piece.finish == Finish::Glass ? *window : *unpainted;
  };
  for (const CarPiece& piece : car.pieces)
    if (ReplaceableSlot(row, piece.part) == slot && !SwingsWithDoor(piece))
      AppendPiece(meshFor(piece), piece, Matrix4(1), {.lamps = Lamps::On});
  for (Mesh* mesh : {paint.get(), window.get(), unpainted.get()})
    for (Vertex& vertex : mesh->vertices) vertex.position += offset;
  AddPiece(model, "shell[paint]", std::move(paint), MeshUse::Mergeable);
  AddPiece(model, "fittings[body]", std::move(unpainted), MeshUse::Mergeable);
  const Ref<MeshRenderer> glass = AddPiece(model, "panes[cracked]", std::move(window), MeshUse::Mergeable);
  if (glass && slot == Slot::Car) glass->object->Add<KovraEngine::Vehicles::VehicleWindow>();
}

// ---- colliders

// Adds a box between a lower and an upper rectangle, whose half widths and lengths are in metres.
static void AddHullBlock(Mesh& mesh, Vector3 baseCenter, float height, Vector2 baseHalfSize, Vector2 topHalfSize) {
  const uint32_t first = uint32_t(mesh.vertices.size());
  for (auto [halfSize, up] : {std::pair(baseHalfSize, 0.f), {topHalfSize, height}})
    for (Vector2 corner : {Vector2(-1, 1), Vector2(1, 1), Vector2(1, -1), Vector2(-1, -1)})
      mesh.vertices.push_back({.position = baseCenter + Vector3(corner.x * halfSize.x, up, corner.y * halfSize.y)});
  const auto add = [&](uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
    for (uint32_t corner : {a, b, c, a, c, d}) mesh.triangles.push_back(first + corner);
  };
  for (uint32_t side = 0; side < 4; ++side) {
    const uint32_t next = (side + 1) % 4;
    add(side, next, next + 4, side + 4);
  }
  add(4, 5, 6, 7);  // top
  add(0, 3, 2, 1);  // bottom
}

enum class HullUse {
  Race,    // the collider is the convex hull round both boxes
  Garage,  // for touches and lines of sight; it must not cover lamps and bumpers, so the body only reaches from lamp to lamp
};

// The positions along the car at which its collider begins and ends.
struct HullEnds {
  float front, rear;  // z
};

static HullEnds EndsOfHull(const Car& car, HullUse use) {
  constexpr float bumperGap = .12f, lampGap = .02f;  // distance in m from the hull to the car's ends and to its lamps
  HullEnds ends{.front = car.centerZ + car.length / 2 - bumperGap, .rear = car.centerZ - car.length / 2 + bumperGap};
  if (use == HullUse::Race) return ends;
  for (const Marker& marker : car.markers) {
    if (marker.name.starts_with("lampFront")) ends.front = std::min(ends.front, marker.position.z - lampGap);
    if (marker.name.starts_with("lampRear")) ends.rear = std::max(ends.rear, marker.position.z + lampGap);
  }
  return ends;
}

// Makes the collider's mesh: a box for the body with one for the cabin on it.
static Owned<Mesh> MakeHull(const Car& car, Vector3 offset, HullUse use) {
  const bool isForRaces = use == HullUse::Race;
  const auto [front, rear] = EndsOfHull(car, use);
  const float length = front - rear;
  constexpr float bottom = .21f, sideGap = .03f;  // distance in m from the hull to the ground and to the car's sides
  const float cabinBottom = car.height * .53f, cabinHeight = car.height * .39f;
  const float cabinShift = isForRaces ? 0 : -length * .08f;  // most cabins sit behind the middle; races don't need this precision
  const Vector2 halfSize(car.width / 2 - sideGap, length / 2);  // x and z
  const Vector2 cabinFoot = halfSize * Vector2(.9f, .58f), roof = halfSize * Vector2(.75f, isForRaces ? .6f : .36f);
  const Vector3 base = offset + Vector3(0, bottom, (front + rear) / 2);
  Owned<Mesh> hull(new Mesh);
  AddHullBlock(*hull, base, cabinBottom - bottom, halfSize, halfSize);
  AddHullBlock(*hull, base + Vector3(0, cabinBottom - bottom, cabinShift), cabinHeight, cabinFoot, roof);
  return hull;
}

// ---- effects, lights, hinges and shadow

// Adds a component on an object of its own: a hinge, or a placeholder that the car replaces by the actual effect.
template <class T> static Ref<T> AddNode(SceneObject& model, const char* name, Vector3 position) {
  Ref<SceneObject> object = SceneObject::Create(name, &model);
  object->Transform()->SetLocalPosition(position);
  return object->Add<T>();
}

static void AddEffects(SceneObject& model, const Car& car, Vector3 offset) {
  const float front = car.centerZ + car.length / 2, rear = car.centerZ - car.length / 2;
  // Heights above the ground that suit all cars
  AddNode<FxSpark>(model, "sparks", offset + Vector3(0, .4f, car.centerZ));
  AddNode<FxLandingSpark>(model, "landing", offset + Vector3(0, .1f, rear));
  AddNode<FxCrashingSpark>(model, "crash", offset + Vector3(0, .4f, front));
  // The smoke rises from the bonnet.
  AddNode<FxDamageSmoke>(model, "damage smoke", offset + Vector3(0, car.height * .6f, front - .9f));
  for (size_t i = 0; i < 4; ++i)
    AddNode<FxSmokeTyre>(model, "tyre smoke", offset + Vector3(car.wheels[i].center.x, 0, car.wheels[i].center.z));
}

// Adds a hinge of the hood or of a door, if the marker is one.
static void AddHinge(SceneObject& model, const Marker& marker, Vector3 offset) {
  if (marker.name == "hoodHinge") AddNode<DoorHinge>(model, "hood hinge", offset + marker.position);
  if (!marker.name.starts_with("doorHinge")) return;
  const Ref<DoorHinge> hinge = AddNode<DoorHinge>(model, "door hinge", offset + marker.position);
  hinge->hingeType = marker.position.x < 0 ? FxDoor::eHingeType::doorLeft : FxDoor::eHingeType::doorRight;
}

// Adds a light if the marker is the place of a lamp. Rear lamps also get a brake light.
static void AddLight(SceneObject& model, const Marker& marker, Vector3 offset) {
  const bool isFront = marker.name.starts_with("lampFront"), isRear = marker.name.starts_with("lampRear");
  if (!isFront && !isRear) return;
  AddNode<FxLightFlare>(model, "light", offset + marker.position)->isFrontLight = isFront;
  if (isRear) AddNode<FxLightFlare>(model, "brake light", offset + marker.position)->isGameLight = true;
}

// Adds the hinges, exhaust flames and lights at a slot's markers. The body also has the hinges of all parts.
static void AddFittings(SceneObject& model, const Car& car, Row<DCar> row, Slot slot, Vector3 offset) {
  for (const Marker& marker : car.markers) {
    if (slot == Slot::Car) AddHinge(model, marker, offset);
    if (ReplaceableSlot(row, marker.part) != slot) continue;
    if (marker.name.starts_with("exhaust")) AddNode<FxExhaust>(model, "exhaust", offset + marker.position);
    AddLight(model, marker, offset);
  }
}

// Adds an invisible object that casts the shadow of the whole car, or of a removable wing.
static void AddShadowShape(SceneObject& model, const Car& car, Row<DCar> row, Slot slot, Vector3 offset) {
  const bool isWing = slot == Slot::Wing;
  Mesh whole;
  for (const auto* pieces : {&car.pieces, &car.tracks})
    for (const CarPiece& piece : *pieces)
      if (isWing == (ReplaceableSlot(row, piece.part) == Slot::Wing)) AppendPiece(whole, piece, glm::translate(Matrix4(1), offset));
  whole.Changed();
  Owned<Mesh> mesh(new Mesh);
  if (isWing) mesh->shadow = whole.SimplifiedShape(.03f);  // wings are thin
  else SetShadowShape(*mesh, whole);
  Ref<MeshRenderer> renderer = SceneObject::Create("shadowShape", &model)->Add<MeshRenderer>();
  renderer->mesh = KeepMesh(&model, std::move(mesh));
  renderer->mesh->bounds = whole.bounds;
}

// ---- front, side, rear, hood and body

// "Vehicle/Model/CAR/model_PART"; for the car's body, PART is the car.
struct PartPath {
  std::string car, part;
};

static PartPath ReadPartPath(const std::string& path) {
  const std::string folder = path.substr(0, path.rfind('/'));
  return {BaseName(folder), WithoutPrefix(BaseName(path), modelPrefix)};
}

static Slot SlotOfPart(const std::string& part) {  // the car's body has no slot in its name
  for (auto [type, word] :
      {std::pair(Slot::Front, "_front_"), {Slot::Hood, "_hood_"}, {Slot::Side, "_side_"}, {Slot::Rear, "_rear_"}})
    if (part.find(word) != part.npos) return type;
  return Slot::Car;
}

// Returns the path of the shape from which a part's model is made. The shape is loaded first, as the model's dependency.
static std::string ShapePathOfPart(const std::string& path) {
  const auto [id, part] = ReadPartPath(path);
  const Slot slot = SlotOfPart(part);
  return ShapePath(id, slot, LookOfPart(Data_Cars::car().Item(id).Get(), slot, part));
}

static void AddColliders(SceneObject& model, const Car& car, Vector3 offset) {
  for (const auto& [name, use] :
      {std::pair("[collider]_colliderGame", HullUse::Race), {"[collider]_colliderGarage", HullUse::Garage}}) {
    const Ref<SceneObject> hull = SceneObject::Create(name, &model);
    hull->SetActive(false);
    hull->Add<MeshRenderer>()->mesh = KeepMesh(hull, MakeHull(car, offset, use));
  }
}

static Owned<SceneObject> MakePart(const std::string& path) {
  const auto [id, part] = ReadPartPath(path);
  const Row<DCar> row = Data_Cars::car().Item(id).Get();
  if (!row) throw std::invalid_argument("unknown car: " + id);
  const bool isBody = part == id;
  const Slot slot = SlotOfPart(part);
  if (!isBody && slot == Slot::Car) throw std::invalid_argument("unknown car part: " + part);

  const Car& car = ShapeAt(ShapePathOfPart(path));
  const Vector3 offset(0, -car.wheels[Car::FrontLeft].radius, 0);
  Owned<SceneObject> model = SceneObject::CreateTemplate(BaseName(path));
  AddPieces(*model, car, row, slot, offset);
  if (isBody) {
    AddDoor(*model, car, CarPart::DoorL, "doorL", offset);
    AddDoor(*model, car, CarPart::DoorR, "doorR", offset);
    AddEffects(*model, car, offset);
  }
  AddFittings(*model, car, row, slot, offset);
  if (isBody) {
    AddShadowShape(*model, car, row, slot, offset);
    AddColliders(*model, car, offset);
  }
  return model;
}

static const ResourceMaker parts("Vehicle/Model/*", &MakePart, ResourceMaker::From<BuiltCar>(&ShapePathOfPart));

// ---- wings: for one car, or for any

static constexpr const char* carOfUniversalWings = "supra";  // car for which the wings that fit any car are modelled

static std::string ShapePathOfWing(const std::string& path) {
  const std::string wing = WithoutPrefix(BaseName(path), modelPrefix);
  const Row<DCar> owner = CarOfWing(wing);
  return ShapePath(owner ? owner->id : carOfUniversalWings, Slot::Wing, LookOfPart(owner, Slot::Wing, wing));
}

static Owned<SceneObject> MakeWing(const std::string& path) {
  const std::string name = BaseName(path);
  const Row<DCar> owner = CarOfWing(WithoutPrefix(name, modelPrefix));
  const Car& car = ShapeAt(ShapePathOfWing(path));
  Vector3 offset(0, -car.wheels[Car::FrontLeft].radius, 0);
  if (!owner) {  // universal wings stand on their feet
    const auto isOfWing = [](const CarPiece& piece) { return piece.part == CarPart::Wing; };
    const Bounds bounds = BoundsOf(car, isOfWing).value_or(Bounds());
    offset = -Vector3(0, bounds.Min().y, bounds.center.z);
  }
  Owned<SceneObject> model = SceneObject::CreateTemplate(name);
  AddPieces(*model, car, owner, Slot::Wing, offset);
  AddShadowShape(*model, car, owner, Slot::Wing, offset);
  return model;
}

static const ResourceMaker wings("Vehicle/Model/Wings/*", &MakeWing, ResourceMaker::From<BuiltCar>(&ShapePathOfWing));

}  // namespace content
