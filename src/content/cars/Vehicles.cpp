// Vehicle templates with the measures of each car, and models for all parts that fit it.
#include <list>
#include "content/PathParts.h"
#include "content/cars/CarMaker.h"
#include "content/cars/Models.h"
#include "content/cars/PartLooks.h"
#include "content/tracks/TankerEnd.h"
#include "core/TextHash.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Frame.h"
#include "engine/core/Static.h"
#include "engine/core/Text.h"
#include "engine/render/DrawnMesh.h"
#include "engine/render/Projector.h"
#include "engine/storage/Resources.h"
#include "game/data/sheets/cars/car.h"
#include "game/race/effects/CarEffects.h"
#include "game/race/effects/FxJetstream.h"
#include "game/vehicle/assembly/TankWheels.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleMaterials.h"
#include "game/vehicle/assembly/VehicleShadow.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using engine::Clock, engine::EveryFrame;
using KovraEngine::Vehicles::CosmeticWheel, KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleVisuals;
using Type = DPart::ePartType;

namespace content {

// ---- shapes, one for each style of a part

struct BuiltCar : Object {
  Car car;
};

static CarClass ClassOf(Row<DCar> car) { return car ? CarClass(car->carType) : CarClass::None; }
static int TierOf(Row<DCar> car) { return car ? int(car->tier) : 1; }

// Vehicle/Shape/ID/CLASS/TIER/SLOT/LOOK: the path holds all parameters, since shapes can be made on worker threads.
static std::string ShapePath(const std::string& id, Type slot = Type::Car, int look = PartStyles::original) {
  const Row<DCar> row = Data_Cars::car().Item(id).Get();
  std::string path = "Vehicle/Shape/" + id;
  for (int number : {int(ClassOf(row)), TierOf(row), int(look == PartStyles::original ? Type::Car : slot), look})
    path += "/" + std::to_string(number);
  return path;
}
static const ResourceMaker shapes(
    "Vehicle/Shape/*",
    [](const std::string& path) {
      const std::vector<std::string> parts = Norv::Extensions::Split(path, '/');
      const Type slot = Type(std::stoi(parts.at(5)));
      PartStyles styles;
      for (auto [type, look] : {std::pair(Type::Front, &styles.front), {Type::Side, &styles.side}, {Type::Rear, &styles.rear},
               {Type::Hood, &styles.hood}, {Type::Wing, &styles.wing}})
        if (slot == type) *look = std::stoi(parts.at(6));
      Owned<BuiltCar> shape(new BuiltCar);
      shape->car = MakeCar(parts.at(2), CarClass(std::stoi(parts.at(3))), std::stoi(parts.at(4)), styles);
      return shape;
    },
    ResourceSource::OnAnyThread);

// Finished models no longer need their shapes, so only the last few are cached, and only for a short time.
static Static<std::list<Ref<BuiltCar>>> recentShapes;
static int64_t lastShapeFrame = 0;
static const Car& ShapeAt(const std::string& path) {
  const Ref<BuiltCar> shape = Resources::Load<BuiltCar>(path);
  recentShapes.remove(shape);
  recentShapes.push_front(shape);
  if (recentShapes.size() > 12) {
    Resources::Unload(recentShapes.back());
    recentShapes.pop_back();
  }
  lastShapeFrame = Clock::frame;
  return shape->car;
}
static const EveryFrame dropShapes([] {
  constexpr int64_t cacheTime = 300;  // frames
  if (recentShapes.empty() || Clock::frame < lastShapeFrame + cacheTime) return;
  recentShapes.clear();
  Resources::UnloadFolder("Vehicle/Shape");
});
static const Car& Shape(const std::string& id, Type slot = Type::Car, int look = PartStyles::original) {
  return ShapeAt(ShapePath(id, slot, look));
}

// Keeps a model's meshes as long as the model.
struct ModelMesh {
  Ref<SceneObject> model;
  Owned<Mesh> mesh;
};
static Static<std::vector<ModelMesh>> modelMeshes;
static Mesh* KeepMesh(Ref<SceneObject> model, Owned<Mesh> mesh) {
  mesh->Changed();
  mesh->vertices.shrink_to_fit();
  mesh->triangles.shrink_to_fit();
  return modelMeshes.emplace_back(ModelMesh{model, std::move(mesh)}).mesh.get();
}
static const EveryFrame dropMeshes([] {
  if (Clock::frame % 60 == 0) std::erase_if(modelMeshes, [](const ModelMesh& kept) { return !kept.model; });
});

// ---- models

static Type SlotOf(CarPart part) {
  switch (part) {
    case CarPart::Front: return Type::Front;
    case CarPart::Side: return Type::Side;
    case CarPart::Rear: return Type::Rear;
    case CarPart::Hood: return Type::Hood;
    case CarPart::Wing: return Type::Wing;
    default: return Type::Car;
  }
}
// Pieces of a slot without selectable parts belong to the car's body.
static Type SlotOn(Row<DCar> car, CarPart part) {
  const Type slot = SlotOf(part);
  if (slot == Type::Car || !car) return slot;
  return DPart::GetPartCountForCar(car, slot) ? slot : Type::Car;
}

// Adds a piece that races merge with others; they add far copies of the whole.
static Ref<MeshRenderer> AddMergeablePiece(SceneObject& model, const char* name, Owned<Mesh> mesh) {
  if (mesh->triangles.empty()) return nullptr;
  mesh->name = name;
  Ref<MeshRenderer> renderer = SceneObject::Create(name, &model)->Add<MeshRenderer>();
  renderer->mesh = KeepMesh(&model, std::move(mesh));
  renderer->castsShadow = false;
  return renderer;
}
Ref<MeshRenderer> AddCarPiece(SceneObject& model, const char* name, Owned<Mesh> mesh) {
  const Ref<MeshRenderer> renderer = AddMergeablePiece(model, name, std::move(mesh));
  if (renderer && !renderer->mesh->nextLod) AddLodsLater(*renderer->mesh);
  return renderer;
}
Ref<MeshRenderer> AddPiece(SceneObject& model, const char* name, Owned<Mesh> mesh) {
  const Ref<MeshRenderer> renderer = AddCarPiece(model, name, std::move(mesh));
  if (renderer) KeepOnGpuOnly(*renderer->mesh);
  return renderer;
}

// Window panes stay with the body, since they burst before a door swings.
static bool SwingsWithDoor(const CarPiece& piece) {
  return (piece.part == CarPart::DoorL || piece.part == CarPart::DoorR) && piece.finish != Finish::Glass;
}

static bool IsPainted(const CarPiece& piece) { return IsLacquer(piece.finish) || piece.finish == Finish::Seam; }

// Adds a door as two pieces below an object in the door's middle, whose name selects the hinge.
static void AddDoor(SceneObject& model, const Car& car, CarPart part, const char* name, Vector3 offset) {
  Owned<Mesh> paint(new Mesh), unpainted(new Mesh);
  Bounds bounds;
  bool hasPieces = false;
  for (const CarPiece& piece : car.pieces) {
    if (piece.part != part || !SwingsWithDoor(piece)) continue;
    AppendPiece(IsPainted(piece) ? *paint : *unpainted, piece, Matrix4(1), Color::Hex(0xFFFFFF), Lamps::On);
    if (hasPieces) bounds.Encapsulate(piece.mesh->bounds);
    else bounds = piece.mesh->bounds;
    hasPieces = true;
  }
  if (!hasPieces) return;
  for (Mesh* mesh : {paint.get(), unpainted.get()})
    for (Vertex& vertex : mesh->vertices) vertex.position -= bounds.center;
  Ref<SceneObject> door = SceneObject::Create(name, &model);
  door->Transform()->SetLocalPosition(offset + bounds.center);
  door->Add<FxDoor>();
  AddCarPiece(*door, "panel[paint]", std::move(paint));
  AddCarPiece(*door, "trim[body]", std::move(unpainted));
}

// Adds the pieces of a slot, merged by material. offset: from the ground to the height of the axles.
static void AddPieces(SceneObject& model, const Car& car, Row<DCar> row, Type slot, Vector3 offset) {
  Owned<Mesh> paint(new Mesh), window(new Mesh), unpainted(new Mesh);
  const auto meshFor = [&](const CarPiece& piece) -> Mesh& {
    if (IsPainted(piece)) return *paint;
    return piece.finish == Finish::Glass ? *window : *unpainted;
  };
  for (const CarPiece& piece : car.pieces)
    if (SlotOn(row, piece.part) == slot && !SwingsWithDoor(piece))
      AppendPiece(meshFor(piece), piece, Matrix4(1), Color::Hex(0xFFFFFF), Lamps::On);
  for (Mesh* mesh : {paint.get(), window.get(), unpainted.get()})
    for (Vertex& vertex : mesh->vertices) vertex.position += offset;
  AddMergeablePiece(model, "shell[paint]", std::move(paint));
  AddMergeablePiece(model, "fittings[body]", std::move(unpainted));
  if (Ref<MeshRenderer> glass = AddMergeablePiece(model, "panes[cracked]", std::move(window)); glass && slot == Type::Car)
    glass->object->Add<KovraEngine::Vehicles::VehicleWindow>();
}

// Adds a box between a lower and an upper rectangle, whose half widths and lengths are in metres.
static void AddBlock(Mesh& to, Vector3 baseCentre, float height, Vector2 baseHalfSize, Vector2 topHalfSize) {
  const uint32_t first = uint32_t(to.vertices.size());
  for (auto [halfSize, up] : {std::pair(baseHalfSize, 0.f), {topHalfSize, height}})
    for (Vector2 corner : {Vector2(-1, 1), Vector2(1, 1), Vector2(1, -1), Vector2(-1, -1)})
      to.vertices.push_back({.position = baseCentre + Vector3(corner.x * halfSize.x, up, corner.y * halfSize.y)});
  auto add = [&](uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
    for (uint32_t corner : {a, b, c, a, c, d}) to.triangles.push_back(first + corner);
  };
  for (uint32_t side = 0; side < 4; ++side) add(side, (side + 1) % 4, (side + 1) % 4 + 4, side + 4);
  add(4, 5, 6, 7);
  add(0, 3, 2, 1);
}

// Makes the collider's mesh: a box for the body with one for the cabin on it. In races, the collider is the convex hull around
// both. In the garage, where touches and lines of sight look for parts, it keeps this shape, and the body only reaches from lamp to
// lamp, so that it covers no visible part.
static Owned<Mesh> MakeHull(const Car& car, Vector3 offset, bool isForRaces) {
  float front = car.centreZ + car.length / 2 - .12f, rear = car.centreZ - car.length / 2 + .12f;
  for (const Marker& marker : car.markers) {
    if (!isForRaces && marker.name.starts_with("lampFront")) front = std::min(front, marker.position.z - .02f);
    if (!isForRaces && marker.name.starts_with("lampRear")) rear = std::max(rear, marker.position.z + .02f);
  }
  Owned<Mesh> hull(new Mesh);
  const float bottom = .21f, cabinBottom = car.height * .53f, length = front - rear;
  const Vector2 halfSize(car.width / 2 - .03f, length / 2);
  const Vector3 base = offset + Vector3(0, bottom, (front + rear) / 2);
  const Vector3 cabin = base + Vector3(0, cabinBottom - bottom, isForRaces ? 0 : -length * .08f);
  AddBlock(*hull, base, cabinBottom - bottom, halfSize, halfSize);
  AddBlock(*hull, cabin, car.height * .39f, halfSize * Vector2(.9f, .58f), halfSize * Vector2(.75f, isForRaces ? .6f : .36f));
  return hull;
}

// Adds placeholders for effects: each is a component on an object of its own, which the car replaces by the actual effect.
template <class T> static Ref<T> AddEffect(SceneObject& model, const char* name, Vector3 position) {
  Ref<SceneObject> object = SceneObject::Create(name, &model);
  object->Transform()->SetLocalPosition(position);
  return object->Add<T>();
}
static void AddEffects(SceneObject& model, const Car& car, Vector3 offset) {
  const float front = car.centreZ + car.length / 2, rear = car.centreZ - car.length / 2;
  AddEffect<FxSpark>(model, "sparks", offset + Vector3(0, .4f, car.centreZ));
  AddEffect<FxLandingSpark>(model, "landing", offset + Vector3(0, .1f, rear));
  AddEffect<FxCrashingSpark>(model, "crash", offset + Vector3(0, .4f, front));
  AddEffect<FxDamageSmoke>(model, "damage smoke", offset + Vector3(0, car.height * .6f, front - .9f));
  for (size_t i = 0; i < 4; ++i)
    AddEffect<FxSmokeTyre>(model, "tyre smoke", offset + Vector3(car.wheels[i].centre.x, 0, car.wheels[i].centre.z));
}
static void AddLightsAndExhausts(SceneObject& model, const Car& car, Row<DCar> row, Type slot, Vector3 offset) {
  for (const Marker& marker : car.markers) {
    if (slot == Type::Car && marker.name == "hoodHinge") AddEffect<DoorHinge>(model, "hood hinge", offset + marker.position);
    if (slot == Type::Car && marker.name.starts_with("doorHinge"))
      AddEffect<DoorHinge>(model, "door hinge", offset + marker.position)->hingeType =
          marker.position.x < 0 ? FxDoor::eHingeType::doorLeft : FxDoor::eHingeType::doorRight;
    if (SlotOn(row, marker.part) != slot) continue;
    if (marker.name.starts_with("exhaust")) AddEffect<FxExhaust>(model, "exhaust", offset + marker.position);
    const bool isFront = marker.name.starts_with("lampFront");
    if (!isFront && !marker.name.starts_with("lampRear")) continue;
    AddEffect<FxLightFlare>(model, "light", offset + marker.position)->isFrontLight = isFront;
    if (!isFront) AddEffect<FxLightFlare>(model, "brake light", offset + marker.position)->isGameLight = true;
  }
}

// Adds an invisible object that casts the shadow of the whole car, or of a removable wing.
static void AddShadowShape(SceneObject& model, const Car& car, Row<DCar> row, Type slot, Vector3 offset) {
  const bool isWing = slot == Type::Wing;
  Mesh whole;
  for (const auto* pieces : {&car.pieces, &car.tracks})
    for (const CarPiece& piece : *pieces)
      if (isWing == (SlotOn(row, piece.part) == Type::Wing))
        AppendPiece(whole, piece, glm::translate(Matrix4(1), offset), Color(), Lamps::Off);
  whole.Changed();
  Owned<Mesh> mesh(new Mesh);
  if (isWing) mesh->shadow = whole.SimplifiedShape(.03f);  // wings are thin
  else CastShadowOf(*mesh, whole);
  Ref<MeshRenderer> renderer = SceneObject::Create("shadowShape", &model)->Add<MeshRenderer>();
  renderer->mesh = KeepMesh(&model, std::move(mesh));
  renderer->mesh->bounds = whole.bounds;
}

// ---- which look a part has

static std::string WithoutPaint(const std::string& part) { return part.substr(0, part.find('#')); }

static Row<DCar> CarOfWing(const std::string& wing) {  // the wing's name begins with the car's id; none: a universal wing
  Row<DCar> best;
  for (Row<DCar> car : DCar::AllCars())
    if (wing.find(car->id) != wing.npos && (!best || car->id.size() > best->id.size())) best = car;
  return best;
}

// Returns a car's parts of one kind without their paints, in the order of their sheet. No car: universal wings.
static std::vector<EarnedPart> EarnedParts(Row<DCar> car, Type slot) {
  std::vector<EarnedPart> parts;
  for (const Row<DPart> part : DPart::GetParts(slot)) {
    const std::string id = WithoutPaint(part->id);
    if (part->IsNonePart || id.ends_with("_stock") || std::ranges::find(parts, id, &EarnedPart::id) != parts.end()) continue;
    if ((slot == Type::Wing ? CarOfWing(id) : part->car) != car) continue;
    const std::string owner = car ? car->id : "";
    parts.push_back({id, id.substr(id.find(owner) + owner.size()), part->levelUnlocked});
  }
  return parts;
}

static CarPart PieceOf(Type slot) {
  for (const CarPart part : {CarPart::Front, CarPart::Side, CarPart::Rear, CarPart::Hood, CarPart::Wing})
    if (SlotOf(part) == slot) return part;
  return CarPart::Body;
}

static int LookOfPart(Row<DCar> car, Type slot, const std::string& part) {
  static Static<std::map<std::pair<DCar*, Type>, std::map<std::string, int>>> looksByPart;
  const auto [entry, isNew] = looksByPart.try_emplace({car.Get(), slot});
  if (isNew) {
    const std::vector<EarnedPart> parts = EarnedParts(car, slot);
    const std::vector<int> looks =
        car ? ChooseLooks(ShapeOf(car->id, ClassOf(car), TierOf(car)), PieceOf(slot), parts) : UniversalWingLooks(parts.size());
    for (size_t i = 0; i < parts.size(); ++i) entry->second[parts[i].id] = looks[i];
  }
  const auto found = entry->second.find(WithoutPaint(part));
  return found == entry->second.end() ? PartStyles::original : found->second;
}

// "Vehicle/Model/CAR/model_PART"; for the car's body, PART is the car.
struct PartPath {
  std::string car, part;
};
static PartPath ReadPartPath(const std::string& path) {
  const std::string folder = path.substr(0, path.rfind('/'));
  return {BaseName(folder), WithoutPrefix(BaseName(path), modelPrefix)};
}

static Type SlotOfPart(const std::string& part) {  // the car's body has no slot in its name
  for (auto [type, word] :
      {std::pair(Type::Front, "_front_"), {Type::Hood, "_hood_"}, {Type::Side, "_side_"}, {Type::Rear, "_rear_"}})
    if (part.find(word) != part.npos) return type;
  return Type::Car;
}
static std::string ShapePathOfPart(const std::string& path) {
  const auto [id, part] = ReadPartPath(path);
  const Type slot = SlotOfPart(part);
  return ShapePath(id, slot, LookOfPart(Data_Cars::car().Item(id).Get(), slot, part));
}

// ---- parts

static Owned<SceneObject> MakePart(const std::string& path) {
  const auto [id, part] = ReadPartPath(path);
  Row<DCar> row = Data_Cars::car().Item(id).Get();
  if (!row) throw std::invalid_argument("unknown car: " + id);
  Owned<SceneObject> model = SceneObject::CreateTemplate(BaseName(path));
  const Type slot = SlotOfPart(part);
  if (part != id && slot == Type::Car) throw std::invalid_argument("unknown car part: " + part);
  const Car& car = ShapeAt(ShapePathOfPart(path));
  const Vector3 offset(0, -car.wheels[0].radius, 0);
  if (part == id) {
    AddPieces(*model, car, row, Type::Car, offset);
    AddDoor(*model, car, CarPart::DoorL, "doorL", offset);
    AddDoor(*model, car, CarPart::DoorR, "doorR", offset);
    AddEffects(*model, car, offset);
    AddLightsAndExhausts(*model, car, row, Type::Car, offset);
    AddShadowShape(*model, car, row, Type::Car, offset);
    for (const bool isForRaces : {true, false}) {
      Ref<SceneObject> hull =
          SceneObject::Create(isForRaces ? "[collider]_colliderGame" : "[collider]_colliderGarage", model.get());
      hull->SetActive(false);
      hull->Add<MeshRenderer>()->mesh = KeepMesh(hull, MakeHull(car, offset, isForRaces));
    }
    return model;
  }
  AddPieces(*model, car, row, slot, offset);
  AddLightsAndExhausts(*model, car, row, slot, offset);
  return model;
}
static const ResourceMaker parts("Vehicle/Model/*", &MakePart, ResourceMaker::From<BuiltCar>(&ShapePathOfPart));

// ---- wings: for one car, or for any

static std::string ShapePathOfWing(const std::string& path) {
  const std::string wing = WithoutPrefix(BaseName(path), modelPrefix);
  const Row<DCar> owner = CarOfWing(wing);
  // Universal wings are made on a supra.
  return ShapePath(owner ? owner->id : "supra", Type::Wing, LookOfPart(owner, Type::Wing, wing));
}
static const ResourceMaker wings(
    "Vehicle/Model/Wings/*",
    [](const std::string& path) {
      const std::string name = BaseName(path);
      const Row<DCar> owner = CarOfWing(WithoutPrefix(name, modelPrefix));
      const Car& car = ShapeAt(ShapePathOfWing(path));
      Vector3 offset(0, -car.wheels[0].radius, 0);
      if (!owner) {  // universal wings stand on their feet
        Bounds bounds;
        bool hasPieces = false;
        for (const CarPiece& piece : car.pieces)
          if (piece.part == CarPart::Wing) {
            if (hasPieces) bounds.Encapsulate(piece.mesh->bounds);
            else bounds = piece.mesh->bounds;
            hasPieces = true;
          }
        offset = -Vector3(0, bounds.Min().y, bounds.center.z);
      }
      Owned<SceneObject> model = SceneObject::CreateTemplate(name);
      AddPieces(*model, car, owner, Type::Wing, offset);
      AddShadowShape(*model, car, owner, Type::Wing, offset);
      return model;
    },
    ResourceMaker::From<BuiltCar>(&ShapePathOfWing));

// ---- templates

static CosmeticWheel* MakeAxle(float wheelbaseFraction, float radius) {
  static Static<std::vector<Owned<CosmeticWheel>>> axles;
  CosmeticWheel* axle = axles.emplace_back(new CosmeticWheel).get();
  axle->fixedPosition = true;
  axle->fixedRadius = true;
  axle->grounded = true;
  axle->normalizedPosition = wheelbaseFraction;
  axle->radius = radius;
  return axle;
}

// Returns z of the wheelbase's middle in the car's template, whose origin is the car's turning centre.
static float WheelbaseMiddle(const Car& car) {
  return (KovraEngine::Vehicles::VehicleData().turnCenterZ - .5f) * (car.wheels[0].centre.z - car.wheels[2].centre.z);
}

static const ResourceMaker tankWheels("Vehicle/TankWheels", [](const std::string& path) {
  using namespace KovraEngine::Vehicles;
  Owned<SceneObject> controller = SceneObject::CreateTemplate(BaseName(path));
  const Ref<TankWheels> wheels = controller->Add<TankWheels>();
  const Car tank = MakeTank("");  // all have the same tracks
  for (Ref<TankTread>* tread : {&wheels->leftTread, &wheels->rightTread}) {
    Owned<Mesh> mesh(new Mesh);
    AppendPiece(*mesh, tank.tracks.at(tread == &wheels->rightTread),
        glm::translate(Matrix4(1), Vector3(0, 0, WheelbaseMiddle(tank))), Color(), Lamps::Off);
    const Ref<MeshRenderer> renderer = AddPiece(*controller, "track", std::move(mesh));
    renderer->SetSharedMaterial(Resources::Load<Material>("Vehicle/Material/material_track"));
    renderer->object->tag = VehicleMaterials::IGNORE_MATERIAL_TAG;
    *tread = renderer->object->Add<TankTread>();
    (*tread)->treadRenderer = renderer;
  }
  return controller;
});

Ref<Projector> AddSoftShadow(SceneObject& model, Vector2 size, float centreZ) {
  constexpr float height = .3f;  // m; from higher up the shadow would fall on the bonnets of low cars
  const Ref<Projector> shadow = SceneObject::Create("Shadow", &model)->Add<Projector>();
  shadow->object->Transform()->SetLocalPosition({0, height, centreZ});
  shadow->object->Transform()->SetLocalEulerAngles({90, 0, 0});
  shadow->orthographicSize = size.y * .725f;  // half the shadow's length: it is 45 % longer than the car
  shadow->aspectRatio = size.x / size.y * 1.1f;
  shadow->farClipPlane = 2;
  return shadow;
}

static void AddOutline(SceneObject& root, const Car& car, Vector3 offset) {
  const Ref<SceneObject> outline = SceneObject::Create("outline", &root);
  const Ref<MeshRenderer> renderer = outline->Add<MeshRenderer>();
  renderer->mesh = KeepMesh(outline, MakeOutline(car, offset));
  renderer->castsShadow = false;
  root.Add<FxJetstreamMeta>();
}
static const ResourceMaker anyOutline("Vehicle/FX/jetstreamMeta", [](const std::string& path) {
  Owned<SceneObject> holder = SceneObject::CreateTemplate(BaseName(path));
  const Car& car = Shape("supra");
  AddOutline(*holder, car, {0, -.25f, .5f - car.centreZ - car.length / 2});  // origin at the nose
  return holder;
});

static Owned<SceneObject> MakeVehicle(const std::string& path) {
  const std::string id = BaseName(path);
  if (!Data_Cars::car().Item(id).Get()) throw std::invalid_argument("unknown car: " + id);
  const Car& car = Shape(id);
  const auto& wheels = car.wheels;
  Owned<SceneObject> root = SceneObject::CreateTemplate(id);
  Ref<Vehicle> vehicle = root->Add<Vehicle>();
  vehicle->m_CarDataId = id;
  root->Add<VehicleVisuals>();
  if (id.find("Treaded") != id.npos)
    vehicle->m_WheelsControllerOverride = Resources::Load<KovraEngine::Vehicles::CarWheelsController>("Vehicle/TankWheels");
  KovraEngine::Vehicles::VehicleData& data = vehicle->Data;
  data.wheelDistanceZ = wheels[0].centre.z - wheels[2].centre.z;
  data.wheelDistanceX = 2 * wheels[1].centre.x;
  data.wheelDistanceRearOffset = wheels[3].centre.x - wheels[1].centre.x;
  data.wheelRadius = wheels[0].radius;
  data.rearWheelScale = wheels[2].radius / wheels[0].radius;
  for (size_t i = 4; i < wheels.size(); i += 2)
    vehicle->m_CosmeticWheels.push_back(
        MakeAxle((wheels[0].centre.z - wheels[i].centre.z) / data.wheelDistanceZ, wheels[i].radius));

  const float centreZ = WheelbaseMiddle(car) + car.centreZ, halfWidth = car.width / 2, halfLength = car.length / 2;
  data.collisionCorners = {Vector3(-halfWidth, 0, centreZ + halfLength), Vector3(halfWidth, 0, centreZ + halfLength),
      Vector3(halfWidth, 0, centreZ - halfLength), Vector3(-halfWidth, 0, centreZ - halfLength)};
  data.collisionRoof = {0, car.height, centreZ};
  for (const Marker& marker : car.markers) {
    const Vector3 position = marker.position + Vector3(0, 0, WheelbaseMiddle(car));
    if (marker.name == "turret") AddTankTurrets(*root, position);
    if (!marker.name.starts_with("wingLeg")) continue;
    data.wingLegPositions[marker.name.ends_with('R')] = position;
    if (position.y > car.height * .9f) data.wingHeight = .45f;
  }
  if (id == "truckTanker") AddTankerBlast(*root);
  AddOutline(*SceneObject::Create("jetstream", root.get()), car, {0, 0, centreZ - car.centreZ});
  AddSoftShadow(*root, {car.width, car.length}, centreZ)->object->Add<KovraEngine::Vehicles::VehicleShadow>();
  return root;
}
static const ResourceMaker vehicles("Vehicle/Prefab/*", &MakeVehicle,
    ResourceMaker::From<BuiltCar>([](const std::string& path) { return ShapePath(BaseName(path)); }));

}  // namespace content
