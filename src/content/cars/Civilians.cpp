// Civilian cars of the traffic, in common colours.
#include "content/cars/CarMeshes.h"
#include "content/cars/ModelPieces.h"
#include "content/effects/Effects.h"
#include "content/tracks/MeshBuilder.h"
#include "core/Layers.h"
#include "engine/core/Static.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicMaterial.h"
#include "engine/render/DrawnMesh.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/audio/CivilianSirenAudio.h"
#include "game/race/effects/CivilianCarShadow.h"
#include "game/race/effects/FXSirenLights.h"
#include "game/race/effects/MeshRendererVisibilityCallback.h"
#include "game/race/effects/TrafficLamps.h"
#include "game/race/traffic/CivilianCar.h"

using KovraEngine::CivilianCar;

namespace content {

// Returns the material of civilian cars. It hardly slows them down, so wrecks keep sliding.
static Ref<PhysicMaterial> SlipperyMaterial() {
  static Static<Owned<PhysicMaterial>> material;
  if (!material) {
    material.reset(new PhysicMaterial{});
    material->staticFriction = .01f;
    material->dynamicFriction = .01f;
  }
  return material.get();
}

static std::vector<Color> PaintsOf(const std::string& kind) {
  if (kind == "Cruiser") return {Color::Hex(0xF2B705)};  // a taxi
  if (kind == "Police") return {Color::Hex(0x15181F)};
  if (kind == "Van") return {Color::Hex(0xE9E7E1), Color::Hex(0x3D5A80), Color::Hex(0xB0433A)};
  return {Color::Hex(0xE9E7E1), Color::Hex(0x9AA0A6), Color::Hex(0x33373C), Color::Hex(0x7A2E2A), Color::Hex(0x2F5D8C),
      Color::Hex(0x5D7A5A), Color::Hex(0xC9B48A)};
}

static bool IsDoor(const CarPiece& piece) { return piece.part == CarPart::DoorL || piece.part == CarPart::DoorR; }

// The meshes of a civilian car. Making them takes long, so it is done on a worker thread.
struct CivilianShape : Object {
  Car car;
  Owned<Mesh> paint{new Mesh};     // parts in the car's colour
  Owned<Mesh> fittings{new Mesh};  // the rest of the body
  std::vector<Owned<Mesh>> wheels;
};

static std::string CivilianShapePath(const std::string& path) { return "Vehicle/CivilianShape/" + BaseName(path); }

static const ResourceMaker civilianShapes(
    "Vehicle/CivilianShape/*",
    [](const std::string& path) {
      const std::string kind = BaseName(path);
      Owned<CivilianShape> shape(new CivilianShape);
      shape->car = MakeCar("civilian" + kind, CarClass::Street, /*tier=*/1);
      const bool hasWhiteDoors = kind == "Police";  // independent of the car's colour
      Mesh whole;                                   // casts the shadow, as one shape instead of two
      for (const CarPiece& piece : shape->car.pieces) {
        const bool isPainted = piece.finish == Finish::Paint && !(hasWhiteDoors && IsDoor(piece));
        AppendPiece(isPainted ? *shape->paint : *shape->fittings, piece, Matrix4(1), Color::Hex(0xFFFFFF), Lamps::On);
        AppendPiece(whole, piece, Matrix4(1), Color(), Lamps::Off);
      }
      whole.Changed();
      SetShadowShape(*shape->paint, whole);
      for (size_t i = 0; i < shape->car.wheels.size(); ++i) shape->wheels.push_back(MakeWheel(shape->car, i));
      for (Mesh* mesh : {shape->paint.get(), shape->fittings.get()}) AddLods(*mesh);
      for (auto& wheel : shape->wheels) AddLods(*wheel);
      return shape;
    },
    ResourceSource::OnAnyThread);

static void AddBody(SceneObject& root, CivilianShape& shape, CivilianCar& civilian) {
  AddPiece(root, "fittings", std::move(shape.fittings));
  Ref<MeshRenderer> painted = AddPiece(root, "paint", std::move(shape.paint));
  painted->SetSharedMaterial(Resources::Load<Material>("Vehicle/Paint/paint_gloss_white"));
  painted->castsShadow = true;
  civilian.m_Paint = {painted};
  civilian.meshRendererVisibilityCallback = painted->object->Add<MeshRendererVisibilityCallback>();
}

static void AddWheels(SceneObject& root, CivilianShape& shape, CivilianCar& civilian) {
  const Car& car = shape.car;
  for (size_t i = 0; i < car.wheels.size(); ++i) {
    Ref<MeshRenderer> wheel = AddPiece(root, "wheel", std::move(shape.wheels[i]));
    wheel->object->Transform()->SetLocalPosition(car.wheels[i].center);
    civilian.m_Wheels.push_back(wheel->object->Transform());
  }
  civilian.m_WheelRadius = car.wheels[Car::FrontLeft].radius;
  civilian.m_WheelBaseLength = car.wheels[Car::FrontLeft].center.z - car.wheels[Car::RearLeft].center.z;
}

// Adds a light bar across the roof with two lamps of each colour, and the siren's sound. A crash switches both off.
static void AddSiren(SceneObject& root, const Car& car, CivilianCar& civilian) {
  constexpr float width = 1.1f, height = .12f, behindMiddle = .3f;  // m
  constexpr float whiteHalfWidth = .12f;                            // m; of the white part between the lamps
  constexpr Brush::LacquerLook look{.roughness = .4f};
  const Vector3 roof(0, car.height - .02f, car.centerZ - behindMiddle);
  Owned<Mesh> bar(new Mesh);
  MeshBuilder builder(*bar);
  builder.Box(roof, {whiteHalfWidth * 2, height, .26f}, Brush::Lacquer(0xD8DCE2, look));
  for (auto [side, color] : {std::pair(-1.f, 0xC01818u), {1.f, 0x1838D0u}}) {
    const Vector3 position = roof + Vector3(side * (width / 4 + whiteHalfWidth / 2), 0, 0);
    builder.Box(position, {width / 2 - whiteHalfWidth, height, .24f}, Brush::Lacquer(color, look));
  }
  AddPiece(root, "bar", std::move(bar));

  const Ref<SceneObject> siren = SceneObject::Create("siren", &root);
  siren->Transform()->SetLocalPosition(roof);
  const Ref<FXSirenLights> lights = siren->Add<FXSirenLights>();
  const auto add = [&](const char* lamp, float x) {
    const Ref<SceneObject> lampObject = Resources::Load<SceneObject>(lamp)->Copy(siren);
    lampObject->Transform()->SetLocalPosition({x, height / 2, 0});
    return lampObject;
  };
  lights->redLights = {add("Vehicle/FX/fx_sirenRed", -.5f), add("Vehicle/FX/fx_sirenRed", -.25f)};
  lights->blueLights = {add("Vehicle/FX/fx_sirenBlue", .25f), add("Vehicle/FX/fx_sirenBlue", .5f)};
  siren->Add<KovraAudio::CivilianSirenAudio>();
  civilian.m_DeactivateOnCrash.push_back(siren);
}

static void AddLamps(SceneObject& root, const Car& car, CivilianCar& civilian) {
  const Ref<SceneObject> lamps = SceneObject::Create("lamps", &root);
  lamps->Add<TrafficLamps>();
  for (const Marker& marker : car.markers) {
    const bool isRear = marker.name.starts_with("lampRear");
    if (!isRear && !marker.name.starts_with("lampFront")) continue;
    const Ref<SceneObject> lamp =
        Resources::Load<SceneObject>(isRear ? "Vehicle/FX/fx_lightRear" : "Vehicle/FX/fx_lightFront")->Copy(lamps);
    lamp->Transform()->SetLocalPosition(marker.position);
    if (!isRear) lamp->Transform()->SetLocalEulerAngles({0, 180, 0});  // lamps are made to shine backwards; see CarLights.cpp
    lamp->SetActive(false);                                            // TrafficLamps switches lamps on near the camera
  }
  civilian.m_DeactivateOnCrash.push_back(lamps);
}

// Adds the soft shadow. A crash switches it off, since the shadow of a rolling car would darken walls.
static void AddShadow(SceneObject& root, const Car& car, CivilianCar& civilian) {
  const Ref<SceneObject> shadow = AddSoftShadow(root, {car.width, car.length}, car.centerZ)->object;
  shadow->Add<KovraEngine::CivilianCarShadow>()->m_Renderers = {civilian.m_Paint.front()};
  civilian.m_DeactivateOnCrash.push_back(shadow);
}

static void AddCollider(SceneObject& root, const Car& car) {
  constexpr float clearance = .12f;  // height in m of the collider above the ground, so that the car drives over low obstacles
  const Ref<BoxCollider> box = root.Add<BoxCollider>();
  box->SetSize({car.width, car.height - clearance, car.length});
  box->SetCenter({0, (car.height + clearance) / 2, car.centerZ});
  box->SetMaterial(SlipperyMaterial());
}

static Owned<SceneObject> MakeCivilian(const std::string& path) {
  const std::string kind = BaseName(path);
  const Ref<CivilianShape> shape = Resources::Load<CivilianShape>(CivilianShapePath(path));
  const Car& car = shape->car;
  Owned<SceneObject> root = SceneObject::CreateTemplate(kind);
  root->layer = Layers::EngineCivilian;
  root->Add<RigidBody>();
  const Ref<CivilianCar> civilian = root->Add<CivilianCar>();
  AddBody(*root, *shape, *civilian);
  if (kind == "Police") AddSiren(*root, car, *civilian);
  AddLamps(*root, car, *civilian);
  AddWheels(*root, *shape, *civilian);
  AddShadow(*root, car, *civilian);
  AddCollider(*root, car);
  civilian->m_PaintColors = PaintsOf(kind);
  civilian->m_CrashEffect = MakeEffect("crashSparks", root.get());
  Resources::Unload(shape);  // its meshes have been moved out
  return root;
}

// The shape is made first, on a worker thread.
static const ResourceMaker civilians("Vehicle/Civilian/*", &MakeCivilian, ResourceMaker::From<CivilianShape>(&CivilianShapePath));

// Parked cars at the roadside.
static const ResourceMaker parked("Vehicle/Parked/*", [](const std::string& path) {
  Owned<SceneObject> root = SceneObject::CreateTemplate("parked");
  const Ref<CivilianCar> car =
      Resources::Load<CivilianCar>("Vehicle/Civilian/" + BaseName(path))->object->Copy(root.get())->Get<CivilianCar>();
  car->m_AlwaysStationary = true;
  car->object->Child("lamps")->Destroy();  // parked without lights
  return root;
});

}  // namespace content
